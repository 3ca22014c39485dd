// Plays the sounds of content/sounds by name. Volume and panning follow from their position in the main camera's view.
// Unknown names play nothing. A part of App.
#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/audio/sound_group.h"
#include "engine/math/vector.h"
#include "engine/object/event.h"
#include "engine/object/ref.h"

class App;
class Audio;
class Transform;
struct Voice;

// The position of a sound.
struct SoundPlace {
  SoundPlace() = default;  // everywhere
  SoundPlace(const Vector3& point) : point(point) {}
  SoundPlace(Transform& owner, bool follows);  // at its position, or moving with it

  std::optional<Vector3> point;
  // The sound can be stopped by its owner. When the owner is destroyed, loops stop, and others play to their end where
  // they are.
  Ref<Transform> owner;
  bool follows = false;
};

class Sounds {
 public:
  explicit Sounds(App& app);
  ~Sounds();

  bool Exists(std::string_view group) { return Find(group) != nullptr; }
  void PrepareAll();  // on another thread; sounds that are not prepared begin a little late
  // By default, the pitch is that of the group.
  void Play(std::string_view group, const SoundPlace& place = {}, float volume = 1, std::optional<float> pitch = {});

  // Stops all plays of the group, or those of one owner, by fading them out over the time.
  void Stop(std::string_view group, float seconds = 0);
  void Stop(std::string_view group, const Transform& owner, float seconds = 0);
  void StopBus(std::string_view bus);

  void SetVolume(std::string_view group, float volume);  // 0 to 1; also of later plays
  void SetPitch(std::string_view group, float pitch);    // of current plays only

  struct Heard {
    std::string group;
    float volume, pitch;  // without the effect of the position
    SoundPlace place;
  };
  std::vector<Heard> All() const;  // current plays that don't fade out, the oldest first

  // Starts and stops the emitters that wait for this event.
  void Announce(const std::string& event);
  bool IsLater(const std::string& event, const std::string& than) const;  // false if `event` was never announced
  Event<std::string> onEvent;

 private:
  struct Group;
  struct Playing;
  Group* Find(std::string_view name);
  template <class F>
  void StopThose(float seconds, F which);
  void Update();
  void Apply(Playing& playing) const;
  void FadeOut(Playing& playing, float seconds) const;

  App& _app;
  Audio& _audio;
  std::map<std::string, std::unique_ptr<Group>, std::less<>> _groups;  // null for unknown names
  std::vector<Playing> _playing;
  std::map<std::string, int> _announced;  // when each event was last announced, as a rising number
};
