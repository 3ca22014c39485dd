// An object of the content with all below it, of which copies are put into scenes. Changing a copy never changes it.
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
  SceneObject* parent = nullptr;              // none: a root object of the active scene
  std::optional<Vector3> position;            // in the world; without it the template's own placement holds
  std::optional<Quaternion> rotation;         // likewise
  std::function<void(SceneObject&)> prepare;  // called when the whole tree stands, before the first creation call
};

class Template : public Asset {
 public:
  Template();
  ~Template();

  bool IsReady() const { return _blueprint != nullptr; }  // not while it is still being read
  const Blueprint& GetBlueprint() const { return *_blueprint; }

  // What a component of its topmost object has in each copy, without making one: its fields as they are written, but
  // for those that refer to objects. It stands on no object; so only what reads fields may be called on it.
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

// All creation calls, then all enable calls, run inside the call; the start calls come later.
SceneObject& Instantiate(const Template& original, const CopyDefinition& definition);
SceneObject& Instantiate(const Template& original, const Vector3& position, const Quaternion& rotation);
// Keeps the template's placement, below the parent where there is one.
SceneObject& Instantiate(const Template& original, SceneObject* parent = nullptr);
