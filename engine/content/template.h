// Template (prefab): an object of the content with its children, of which copies are placed in scenes. Changes to a
// copy do not affect it.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "engine/math/quaternion.h"
#include "engine/math/vector.h"
#include "engine/object/asset.h"

class Blueprint;
class Component;
class SceneObject;

struct CopyDefinition {
  SceneObject* parent = nullptr;              // null: a root object of the active scene
  std::optional<Vector3> position;            // in world space; by default as in the template
  std::optional<Quaternion> rotation;         // likewise
  std::function<void(SceneObject&)> prepare;  // called when the whole tree exists, before the first creation call
};

class Template : public Asset {
 public:
  Template();
  ~Template();

  bool IsReady() const { return _blueprint != nullptr; }  // not while it is still being read
  const Blueprint& GetBlueprint() const { return *_blueprint; }

  // Returns a sample of a component of the root object, to read its fields without making a copy. References to objects
  // are not set. The sample belongs to no object, so call only functions that read fields.
  template <class T>
  const T* Read() const {
    for (const Component* component : Components()) {
      if (const auto* found = dynamic_cast<const T*>(component)) return found;
    }
    return nullptr;
  }

 private:
  friend class Assets;
  std::vector<const Component*> Components() const;
  std::unique_ptr<Blueprint> _blueprint;
};

// Creates a copy. All its creation calls, then all enable calls, come before this returns; the start calls come later.
SceneObject& Instantiate(const Template& original, const CopyDefinition& definition);
SceneObject& Instantiate(const Template& original, const Vector3& position, const Quaternion& rotation);
// Places the copy as in the template, relative to the parent if there is one.
SceneObject& Instantiate(const Template& original, SceneObject* parent = nullptr);
