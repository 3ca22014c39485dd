// Opens and closes the scenes of one App; they are listed in World::Scenes. A part of App.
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

// The content's list of scenes, at "scenes": a scene's place in it is its number.
class SceneList : public Asset {
 public:
  static void Describe(Description& d);
  static constexpr const char* ContentPath = "scenes";

  std::vector<std::string> scenes;  // paths without extension
};

// The loading of one scene that waits for a word before it is put in place.
class PendingScene {
 public:
  float Progress() const { return _progress; }  // 0.9: all is ready; 1: it is in place
  void Activate() { _allowed = true; }          // in place in the next Phase::Placing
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

  // Names are compared exactly; a scene's name is that of its file. All scenes asked for in one frame are put in place
  // together in the next one: every object of theirs has had its creation call before any gets its start call.
  // An unknown name gives an error line, and false or none.
  bool Load(std::string_view name);
  std::shared_ptr<PendingScene> LoadPending(std::string_view name);

  // All objects are disabled, destroyed and gone inside the call.
  void UnloadNow(int number);
  // Before the frame is drawn, or at its end, so that the asking routine, perhaps of that very scene, can finish its
  // present stretch; it then ends with its object, even before the end of the frame. False when it refuses: the name is
  // unknown, or it is the last scene.
  bool Unload(std::string_view name);

  // The home of new root objects.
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
