// Loads and unloads the scenes of one App, which World::Scenes lists. A part of App.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/object/asset.h"

class App;
class Blueprint;
class Description;
struct Scene;

// The asset "scenes". A scene's index in this list is its number.
class SceneList : public Asset {
 public:
  static void Describe(Description& d);
  static constexpr const char* ContentPath = "scenes";

  std::vector<std::string> scenes;  // paths without extension
};

// A scene that is being loaded. Its objects are created only after Activate.
class PendingScene {
 public:
  float Progress() const { return _progress; }  // 0.9: loaded; 1: its objects exist
  void Activate() { _allowed = true; }          // takes effect in the next Phase::Placing
  bool IsDone() const { return _progress == 1; }

 private:
  friend class Scenes;
  float _progress = 0;
  bool _allowed = false;
};

class Scenes {
 public:
  explicit Scenes(App& app);
  ~Scenes();

  // A scene has the name of its file, case-sensitive. The objects of all scenes that are requested in one frame are
  // created together in the next one: all creation calls come before the first start call. For an unknown name, these
  // log an error and return false or null.
  bool Load(std::string_view name);
  std::shared_ptr<PendingScene> LoadPending(std::string_view name);

  // Destroys all objects of the scene before it returns.
  void UnloadNow(int number);
  // Unloads the scene before this frame is drawn, or at its end. So a routine of that scene can call it, and still runs
  // up to its next wait. Returns false if the name is unknown, or if it is the last scene.
  bool Unload(std::string_view name);

  // New root objects belong to this scene.
  void SetActive(Scene& scene);

 private:
  struct Loading;
  void PlaceDue();
  const Blueprint& Read(Loading& loading);
  void RemoveDue();
  void Remove(Scene& scene);

  App& _app;
  std::vector<Loading> _loading;
  std::vector<Scene*> _leaving;
};
