// Plays the sounds of content/sounds by their names, loud and to the side as they lie in the main camera's picture. A
// name that no sound has plays nothing. A part of App.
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

// Where a sound is heard.
struct SoundPlace {
  SoundPlace() = default;  // everywhere
  SoundPlace(const Vector3& point) : point(point) {}
  SoundPlace(Transform& owner, bool follows);  // at its place, or with it

  std::optional<Vector3> point;
  // Can stop it. When the owner is gone a loop stops, and others end where they are.
  Ref<Transform> owner;
  bool follows = false;
};

class Sounds {
 public:
  explicit Sounds(App& app);
  ~Sounds();

  bool Exists(std::string_view group) { return Find(group) != nullptr; }
  void PrepareAll();  // beside the game; what was not prepared begins a moment late
  // Without a pitch, as the group says.
  void Play(std::string_view group, const SoundPlace& place = {}, float volume = 1, std::optional<float> pitch = {});

  // Of all that sound, or of those of one owner. They fade out over the time.
  void Stop(std::string_view group, float seconds = 0);
  void Stop(std::string_view group, const Transform& owner, float seconds = 0);
  void StopBus(std::string_view bus);

  void SetVolume(std::string_view group, float volume);  // 0 to 1, also of those to come
  void SetPitch(std::string_view group, float pitch);    // of those that sound

  struct Heard {
    std::string group;
    float volume, pitch;  // without what the place does to the volume
    SoundPlace place;
  };
  std::vector<Heard> All() const;  // that sound now and do not fade out, the oldest first

  // What a level's emitters wait for.
  void Announce(const std::string& event);
  bool IsLater(const std::string& event, const std::string& than) const;  // whether it was announced, and later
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
  std::map<std::string, std::unique_ptr<Group>, std::less<>> _groups;  // none for names without a sound
  std::vector<Playing> _playing;
  std::map<std::string, int> _announced;  // the order of the last ones
};
