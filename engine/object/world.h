// Owns all scene objects of one App, with their scenes. Makes their calls in each frame, and destroys them.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/object/scene_object.h"

class App;
enum class Call : uint32_t;

// A loaded or loading scene. Its objects are root objects; engine/content fills it.
struct Scene {
  std::string name;
  std::string path;  // of its asset
  int number = 0;    // its place in the content's list of scenes
  bool isLoaded = false;
  int placedAt = -1;         // number of the frame in which its objects were added
  bool isUnloading = false;  // its objects get their last calls
  bool isGone = false;       // removed; its memory lives as long as that of its objects
  std::vector<SceneObject*> roots;
};

class World {
 public:
  explicit World(App& app);
  ~World();
  App& GetApp() const { return _app; }

  // Scenes, in the order in which they were requested.
  const std::vector<std::unique_ptr<Scene>>& Scenes() const { return _scenes; }
  Scene& AddScene(std::string name, std::string path, int number);
  Scene* ActiveScene() const { return _activeScene; }  // gets new root objects; if null, they are persistent
  void SetActiveScene(Scene& scene);
  void RemoveScene(Scene& scene);  // destroys all its objects before it returns
  const std::vector<SceneObject*>& PersistentRoots() const { return _persistentRoots; }
  void MoveToScene(SceneObject& root, Scene* scene);  // null makes it persistent

  // Objects. CreateHeld and AddHeld leave the creation and enable calls to Awaken, so that the whole tree exists by
  // then.
  SceneObject& Create(std::string name, SceneObject* parent = nullptr);
  SceneObject& CreateHeld(std::string name, SceneObject* parent, Scene* scene);
  Component& AddHeld(SceneObject& object, const TypeInfo& type);
  // Makes all creation calls, then all enable calls. Components of inactive objects wait for their first activation.
  void Awaken(const std::vector<SceneObject*>& roots);
  void Destroy(SceneObject& object);
  int NewInstanceId() { return _nextInstanceId++; }

  // Search: active objects only, their disabled components too; scenes in loading order, then depth first.
  template <class T>
  T* FindFirst() const {
    T* found = nullptr;
    FindRoot([&](SceneObject& root) { return (found = root.FindDown<T>()) != nullptr; });
    return found;
  }
  template <class T>
  std::vector<T*> FindAll() const {
    std::vector<T*> found;
    FindRoot([&](SceneObject& root) {
      root.Collect(SceneObject::Search::ActiveOnly, found);
      return false;
    });
    return found;
  }
  SceneObject* FindNamed(std::string_view name) const;
  SceneObject* FindTagged(std::string_view tag) const;
  std::vector<SceneObject*> FindAllTagged(std::string_view tag) const;
  std::vector<SceneObject*> AllRoots() const;

  // The phases of a frame; for App.
  void RunStarts();
  void RunSteps();
  void RunFrames();
  void RunLateFrames();
  void RunDestruction();
  void Pause(bool paused);
  void Quit();  // quit calls, then the destruction of everything, root objects in reverse order of creation

 private:
  friend class SceneObject;
  friend class Component;
  struct Lists;  // of components for each call, and of objects to destroy

  // The first root object that the test accepts: scenes in loading order, then the persistent objects.
  template <class F>
  SceneObject* FindRoot(F test) const {
    for (auto& scene : _scenes) {
      for (SceneObject* root : scene->roots) {
        if (test(*root)) return root;
      }
    }
    for (SceneObject* root : _persistentRoots) {
      if (test(*root)) return root;
    }
    return nullptr;
  }

  template <class F>
  SceneObject* FindActive(F test) const;

  // The tree of objects.
  std::vector<SceneObject*>& RootsOf(Scene* scene) { return scene ? scene->roots : _persistentRoots; }
  void Attach(SceneObject& object, SceneObject* parent, Scene* scene);
  void Detach(SceneObject& object);

  // The life cycle of components.
  void UpdateActivity(SceneObject& object);  // after a change of its flag or its parent
  void Wake(std::vector<Component*> components);
  void UpdateLive(Component& component);  // after any change that decides whether it gets calls
  void SetLive(Component& component, bool live);
  template <class F>
  void ForListsOf(const Component& component, F change);
  void Enlist(Component& component);
  void Delist(Component& component);
  template <class F>
  void CallLive(Call kind, F call);

  // Destruction.
  void DestroyNow(SceneObject& object);
  void CallDestroy(SceneObject& object, std::vector<SceneObject*>& dead);
  template <class F>
  void DestroyAllNow(F currentRoots);
  void Silence(SceneObject& object);  // skips its disable and destroy calls
  void FreeMemory();

  App& _app;
  std::vector<std::unique_ptr<Scene>> _scenes;
  std::vector<SceneObject*> _persistentRoots;
  Scene* _activeScene = nullptr;
  std::unique_ptr<Lists> _lists;
  int _nextInstanceId = 1000001;
};
