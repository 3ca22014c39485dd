// The life cycle of components, and the destruction of objects.
#include <algorithm>

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/object/world_lists.h"

namespace {

// Destroy calls may create or destroy further objects, which takes another round. The limit ends endless cycles.
constexpr int MaxRounds = 50;

// Objects freed per frame. Freeing a whole arena at once would cause a hitch.
constexpr size_t MaxFreed = 200;

void AddComponentsBelow(const SceneObject& object, std::vector<Component*>& components) {
  for (auto& component : object.Components()) components.push_back(component.get());
  for (const SceneObject* child : object.Children()) AddComponentsBelow(*child, components);
}

}  // namespace

// ---- Creation

void World::Awaken(const std::vector<SceneObject*>& roots) {
  std::vector<Component*> components;
  for (SceneObject* root : roots) AddComponentsBelow(*root, components);
  for (Component* component : components) {
    if (component->_held == Component::Held::ForAwaken) component->_held = Component::Held::No;
  }
  Wake(std::move(components));
  for (SceneObject* root : roots) {
    if (root->_parent) root->_parent->TellChildrenChanged();
  }
}

void World::Wake(std::vector<Component*> components) {
  std::erase_if(components, [](Component* component) {
    return component->_held != Component::Held::No || !component->_object->_activeInScene || component->_live;
  });
  auto key = [](Component* one) { return std::pair(one->Type().description.Orders().create, one->_instanceId); };
  std::sort(components.begin(), components.end(), [&](Component* a, Component* b) { return key(a) < key(b); });

  for (Component* component : components) component->_held = Component::Held::ForFellows;
  for (Component* component : components) {
    if (!component->_object->_activeInScene) {
      component->_held = Component::Held::No;  // deactivated by another one's OnCreate: created at its next activation
    } else if (!component->_created) {
      component->_created = true;
      if (component->Type().Overrides(Call::Create)) component->Guard([&] { component->OnCreate(); });
    }
  }
  for (Component* component : components) {
    if (component->_held != Component::Held::ForFellows) continue;
    component->_held = Component::Held::No;
    UpdateLive(*component);
  }
}

// ---- Changes

void World::UpdateActivity(SceneObject& top) {
  std::vector<Component*> components;
  auto update = [&](auto& self, SceneObject& object) -> void {
    const bool active = object._active && !object._dying && (!object._parent || object._parent->_activeInScene);
    if (active == object._activeInScene) return;
    object._activeInScene = active;
    for (auto& component : object._components) components.push_back(component.get());
    for (SceneObject* child : object._children) self(self, *child);
  };
  update(update, top);
  if (top._activeInScene) {
    // Components that are still live were deactivated just now, and activated again before their disable calls.
    for (Component* component : components) SetLive(*component, false);
    Wake(std::move(components));
  } else {
    for (Component* component : components) component->StopAll();
    for (Component* component : components) UpdateLive(*component);
  }
}

void World::UpdateLive(Component& component) {
  SetLive(component, component._created && component._held == Component::Held::No && component.IsActiveAndEnabled());
}

void World::SetLive(Component& component, bool live) {
  if (live == component._live) return;
  component._live = live;
  if (live) {
    Enlist(component);
    if (component.Type().Overrides(Call::Enable)) component.Guard([&] { component.OnEnable(); });
  } else {
    Delist(component);
    if (component.Type().Overrides(Call::Disable)) component.Guard([&] { component.OnDisable(); });
  }
}

// Calls `change` with each list that the component belongs to at the moment, and with its order there.
template <class F>
void World::ForListsOf(const Component& component, F change) {
  const TypeInfo& type = component.Type();
  const CallOrders& orders = type.description.Orders();
  if (!component._started) return change(_lists->starts, orders.create);
  if (type.description.IsForShow() && _app.Settings().unattended) return;
  if (type.Overrides(Call::Step)) change(_lists->steps, orders.frame);
  if (type.Overrides(Call::Frame)) change(_lists->frames, orders.frame);
  if (type.Overrides(Call::LateFrame)) change(_lists->lateFrames, orders.late);
}

void World::Enlist(Component& component) {
  ForListsOf(component, [&](CallList& list, int order) { list.Add(component, order); });
}

void World::Delist(Component& component) {
  ForListsOf(component, [&](CallList& list, int order) { list.Remove(component, order); });
}

// ---- Pause and quit

template <class F>
void World::CallLive(Call kind, F call) {
  std::vector<Component*> components;
  for (SceneObject* root : AllRoots()) AddComponentsBelow(*root, components);
  std::erase_if(components, [&](Component* one) { return !one->_live || !one->Type().Overrides(kind); });
  std::sort(components.begin(), components.end(),
            [](Component* a, Component* b) { return a->_instanceId < b->_instanceId; });
  for (Component* component : components) {
    if (component->_live) component->Guard([&] { call(*component); });
  }
}

void World::Pause(bool paused) {
  CallLive(Call::Pause, [&](Component& component) { component.OnPause(paused); });
}

void World::Quit() {
  CallLive(Call::Quit, [](Component& component) { component.OnQuit(); });
  DestroyAllNow([this] { return AllRoots(); });
  do {
    FreeMemory();
  } while (!_lists->dead.empty());
}

// ---- Destruction

void World::Destroy(SceneObject& object) {
  if (std::exchange(object._doomed, true)) return;
  _lists->doomed.push_back(&object);
}

void World::RunDestruction() {
  for (int round = 0; round < MaxRounds && !_lists->doomed.empty(); ++round) {
    for (SceneObject* object : std::exchange(_lists->doomed, {})) DestroyNow(*object);
  }
  FreeMemory();
}

// Makes all disable calls, then all destroy calls. The whole tree stays readable until the last of them.
void World::DestroyNow(SceneObject& top) {
  if (std::exchange(top._dying, true)) return;
  SceneObject* parent = top._parent;
  UpdateActivity(top);
  std::vector<SceneObject*> dead;
  CallDestroy(top, dead);
  Detach(top);
  for (SceneObject* object : dead) {
    for (auto& component : object->_components) component->BecomeGone();
    object->_transform.BecomeGone();
    object->BecomeGone();
    _lists->dead.emplace_back(object);
  }
  if (parent && !parent->_dying) parent->TellChildrenChanged();
}

void World::CallDestroy(SceneObject& object, std::vector<SceneObject*>& dead) {
  object._dying = true;
  dead.push_back(&object);
  std::vector<Component*> components;
  for (auto& component : object._components) components.push_back(component.get());
  // If a caller is just deactivating the object, some components still wait for their disable calls.
  for (Component* component : components) UpdateLive(*component);
  for (Component* component : components) {
    if (component->_created && component->Type().Overrides(Call::Destroy))
      component->Guard([&] { component->OnDestroy(); });
  }
  // A destroy call may still detach children, such as effects that outlive their car.
  const std::vector<SceneObject*> children = object._children;
  for (SceneObject* child : children) {
    if (child->_parent == &object && !child->_dying) CallDestroy(*child, dead);
  }
}

// Destroys the newest root objects first, so that cars go before the game manager that they report to. Objects created
// meanwhile are destroyed too; after MaxRounds without calls, as these might go on creating others.
template <class F>
void World::DestroyAllNow(F currentRoots) {
  for (int round = 0;; ++round) {
    std::vector<SceneObject*> roots = currentRoots();
    std::erase_if(roots, [](SceneObject* root) { return root->_dying; });
    if (roots.empty()) break;
    std::sort(roots.begin(), roots.end(),
              [](SceneObject* a, SceneObject* b) { return a->_instanceId > b->_instanceId; });
    for (SceneObject* root : roots) {
      if (round >= MaxRounds) Silence(*root);
      DestroyNow(*root);
    }
  }
}

void World::RemoveScene(Scene& scene) {
  auto place = std::find_if(_scenes.begin(), _scenes.end(), [&](auto& one) { return one.get() == &scene; });
  if (place == _scenes.end()) return;
  scene.isUnloading = true;
  DestroyAllNow([&] { return scene.roots; });
  place = std::find_if(_scenes.begin(), _scenes.end(), [&](auto& one) { return one.get() == &scene; });
  if (place == _scenes.end()) return;  // removed by one of its own last calls
  scene.isGone = true;
  _lists->removedScenes.push_back(std::move(*place));
  _scenes.erase(place);
  if (_activeScene == &scene) _activeScene = _scenes.empty() ? nullptr : _scenes.front().get();
}

void World::Silence(SceneObject& object) {
  std::vector<Component*> components;
  AddComponentsBelow(object, components);
  for (Component* component : components) {
    if (component->_live) Delist(*component);
    component->_live = component->_created = false;
  }
}

void World::FreeMemory() {
  std::erase_if(_lists->doomed, [](SceneObject* object) { return object->_dying; });
  // Destructors of game code may destroy further objects, which then wait for the next frame.
  auto& dead = _lists->dead;
  for (size_t i = 0; i < MaxFreed && !dead.empty(); ++i) {
    const std::unique_ptr<SceneObject> last = std::move(dead.back());
    dead.pop_back();
  }
  if (dead.empty()) std::exchange(_lists->removedScenes, {}).clear();
}
