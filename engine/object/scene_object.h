// An object in a scene, with a name, a transform, components and children. Owned by the World of its App.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/object/component.h"
#include "engine/object/ref.h"
#include "engine/object/transform.h"
#include "engine/object/type.h"

class App;
enum class Call : uint32_t;
struct Scene;
class World;

class SceneObject final : public Referable {
 public:
  // Creates an empty object in the active scene of the current App.
  static SceneObject& Create(std::string name);

  const std::string& Name() const { return _name; }
  void SetName(std::string name) { _name = std::move(name); }
  const std::string& Tag() const { return _tag; }
  void SetTag(std::string tag) { _tag = std::move(tag); }
  int Layer() const { return _layer; }  // 0 to 31
  void SetLayer(int layer);
  int InstanceId() const { return _instanceId; }  // above 1000000; never used twice in an App, components included
  App& GetApp() const { return _app; }
  Transform& GetTransform() { return _transform; }

  bool IsActive() const { return _active; }  // its own flag
  void SetActive(bool active);
  bool IsActiveInScene() const { return _activeInScene; }  // its own and all parents'
  // True if this object or a parent is being destroyed in this frame. It gets no further contact or trigger calls.
  bool IsDoomed() const;

  SceneObject* Parent() const { return _parent; }
  const std::vector<SceneObject*>& Children() const { return _children; }  // copy this list before changing parents
  // Null makes it a root object of its scene. It keeps either its world pose or its local pose.
  void SetParent(SceneObject* parent, bool keepWorldPose = true);
  int SiblingIndex() const;
  void SetFirstSibling() { SetSiblingIndex(0); }
  void SetSiblingIndex(int index);  // beyond the end: the last one
  SceneObject& Root();
  Scene* GetScene() const;  // null if it is persistent

  // Adds a component; its creation and enable calls run before this returns.
  template <class T>
  T& Add() {
    return static_cast<T&>(Add(TypeOf<T>()));
  }
  Component& Add(const TypeInfo& type);
  const std::vector<std::unique_ptr<Component>>& Components() const { return _components; }
  bool Hears(Call call) const { return _calls & static_cast<uint32_t>(call); }  // whether a component overrides it

  // Search. T may be an interface. On this object alone, active or not:
  template <class T>
  T* Find() const {
    for (auto& component : _components) {
      if (T* found = dynamic_cast<T*>(component.get())) return found;
    }
    return nullptr;
  }
  template <class T>
  std::vector<T*> FindAll() const;
  // Upward, this object first, active or not.
  template <class T>
  T* FindUp() const {
    for (const SceneObject* object = this; object; object = object->_parent) {
      if (T* found = object->Find<T>()) return found;
    }
    return nullptr;
  }
  // Downward, this object first, depth first.
  enum class Search { ActiveOnly, All };
  template <class T>
  T* FindDown(Search search = Search::ActiveOnly) const;
  template <class T>
  std::vector<T*> FindAllDown(Search search = Search::ActiveOnly) const;
  // An object below this one by its path of names: "turret/barrel". "" is this object.
  SceneObject* At(std::string_view path);

 private:
  friend class World;
  friend class Transform;
  friend class Component;
  SceneObject(World& world, std::string name, int instanceId);
  template <class T>
  void Collect(Search search, std::vector<T*>& found) const;
  std::vector<SceneObject*>& Siblings() const;  // including itself
  void TellChildrenChanged();
  void TellMoved();

  App& _app;
  World& _world;
  std::string _name, _tag;
  int _layer = 0;
  int _instanceId;
  bool _active = true;
  bool _activeInScene = true;
  bool _doomed = false;    // destroyed at the end of the frame
  bool _dying = false;     // has had or is having its destroy calls: never active again
  uint32_t _calls = 0;     // which ones its components override
  int _moveListeners = 0;  // components that override OnMoved,
  int _riders = 0;         // and those of them that ride
  Transform _transform{*this};
  SceneObject* _parent = nullptr;
  Scene* _scene = nullptr;  // of a root object
  std::vector<SceneObject*> _children;
  std::vector<std::unique_ptr<Component>> _components;
};

// Both take effect at the end of the frame; until then the object's fields and transform stay readable.
void Destroy(SceneObject& object);
void Destroy(SceneObject* object);  // does nothing for null
// Sets the layer, or layer and tag, of an object and of all below it.
void SetLayerOfTree(SceneObject& object, int layer);
void SetLayerOfTree(SceneObject& object, int layer, const std::string& tag);
// Moves a root object out of all scenes, so that unloading them does not destroy it.
void MakePersistent(SceneObject& object);

template <class T>
std::vector<T*> SceneObject::FindAll() const {
  std::vector<T*> found;
  for (auto& component : _components) {
    if (T* one = dynamic_cast<T*>(component.get())) found.push_back(one);
  }
  return found;
}

template <class T>
T* SceneObject::FindDown(Search search) const {
  if (search == Search::ActiveOnly && !_activeInScene) return nullptr;
  if (T* found = Find<T>()) return found;
  for (SceneObject* child : _children) {
    if (T* found = child->FindDown<T>(search)) return found;
  }
  return nullptr;
}

template <class T>
std::vector<T*> SceneObject::FindAllDown(Search search) const {
  std::vector<T*> found;
  Collect(search, found);
  return found;
}

template <class T>
void SceneObject::Collect(Search search, std::vector<T*>& found) const {
  if (search == Search::ActiveOnly && !_activeInScene) return;
  for (auto& component : _components) {
    if (T* one = dynamic_cast<T*>(component.get())) found.push_back(one);
  }
  for (SceneObject* child : _children) child->Collect(search, found);
}
