#include "engine/audio/sounds.h"

#include <algorithm>
#include <cmath>

#include "engine/audio/audio.h"
#include "engine/content/assets.h"
#include "engine/math/scalar.h"
#include "engine/object/app.h"
#include "engine/object/transform.h"
#include "engine/render/camera.h"
#include "engine/render/graphics.h"

struct Sounds::Group {
  Ref<SoundGroup> sound;
  int bus = 0;
  float volume = 1;
};

struct Sounds::Playing {
  Group* group;
  std::shared_ptr<Voice> voice;
  SoundPlace place;
  float volume = 1;
  float fade = 1, fadeSpeed = 0;  // per second
};

SoundPlace::SoundPlace(Transform& owner, bool follows) : point(owner.Position()), owner(&owner), follows(follows) {}

Sounds::Sounds(App& app) : _app(app), _audio(app.Part<Audio>()) {
  app.At(Phase::Sending, [this] { Update(); });
}

Sounds::~Sounds() = default;

Sounds::Group* Sounds::Find(std::string_view name) {
  auto found = _groups.find(name);
  if (found == _groups.end()) {
    std::unique_ptr<Group> group;
    if (Ref<SoundGroup> sound = _app.Part<Assets>().Load<SoundGroup>("sounds/" + std::string(name))) {
      group = std::make_unique<Group>(Group{sound, _audio.FindBus(sound->Bus())});
    }
    found = _groups.emplace(name, std::move(group)).first;
  }
  return found->second.get();
}

void Sounds::PrepareAll() {
  const std::string folder = "sounds/";
  for (const std::string& path : _app.Part<Assets>().List()) {
    if (!path.starts_with(folder)) continue;
    if (Group* group = Find(path.substr(folder.size()))) group->sound->Prepare();
  }
}

void Sounds::Play(std::string_view name, const SoundPlace& place, float volume, std::optional<float> pitch) {
  if (_app.Settings().unattended) return;
  Group* group = Find(name);
  if (!group) return;
  const SoundGroup& sound = *group->sound;
  auto isOne = [&](const Playing& playing) { return playing.group == group && playing.fadeSpeed == 0; };
  if (std::count_if(_playing.begin(), _playing.end(), isOne) >= sound.Most()) {
    FadeOut(*std::find_if(_playing.begin(), _playing.end(), isOne), 0);
  }
  Playing playing{group, std::make_shared<Voice>(), place, volume};
  playing.voice->sound = group->sound->Choose(_app.decoration);
  playing.voice->bus = group->bus;
  playing.voice->loops = sound.Loops();
  playing.voice->speed = pitch.value_or(sound.ChoosePitch(_app.decoration));
  Apply(playing);
  _audio.Play(playing.voice);
  _playing.push_back(std::move(playing));
}

// ---- Stopping and changing

void Sounds::FadeOut(Playing& playing, float seconds) const {
  if (seconds <= 0) playing.voice->Stop();
  playing.fadeSpeed = std::max(playing.fadeSpeed, 1 / std::max(seconds, 0.001f));
}

template <class F>
void Sounds::StopThose(float seconds, F which) {
  for (Playing& playing : _playing) {
    if (which(playing)) FadeOut(playing, seconds);
  }
}

void Sounds::Stop(std::string_view group, float seconds) {
  StopThose(seconds, [one = Find(group)](const Playing& playing) { return playing.group == one; });
}

void Sounds::Stop(std::string_view group, const Transform& owner, float seconds) {
  StopThose(seconds, [&, one = Find(group)](const Playing& playing) {
    return playing.group == one && playing.place.owner == &owner;
  });
}

void Sounds::StopBus(std::string_view bus) {
  StopThose(0, [number = _audio.FindBus(bus)](const Playing& playing) { return playing.group->bus == number; });
}

void Sounds::SetVolume(std::string_view name, float volume) {
  if (Group* group = Find(name)) group->volume = Clamp01(volume);
}

void Sounds::SetPitch(std::string_view name, float pitch) {
  Group* group = Find(name);
  for (Playing& playing : _playing) {
    if (playing.group == group) playing.voice->speed = pitch;
  }
}

std::vector<Sounds::Heard> Sounds::All() const {
  std::vector<Heard> all;
  for (const Playing& playing : _playing) {
    if (playing.fadeSpeed > 0) continue;
    const float volume = playing.volume * playing.group->volume;
    all.push_back({playing.group->sound->Name(), volume, playing.voice->speed, playing.place});
  }
  return all;
}

// ---- Each frame

void Sounds::Update() {
  const float seconds = _app.clock.UnscaledDelta();
  for (Playing& playing : _playing) {
    SoundPlace& place = playing.place;
    const bool hasLost = place.owner != Ref<Transform>() && !place.owner;
    if (hasLost && playing.voice->loops) FadeOut(playing, 0);
    if (place.follows && place.owner) place.point = place.owner->Position();
    playing.fade -= playing.fadeSpeed * seconds;
    if (playing.fade <= 0) playing.voice->Stop();
    Apply(playing);
  }
  std::erase_if(_playing, [](const Playing& playing) { return playing.voice->hasEnded.load(); });
}

// Full volume in most of the picture, then less with the distance from it, so that a distant fight does not drown the
// visible one. Never panned fully to one side.
void Sounds::Apply(Playing& playing) const {
  float volume = playing.volume * playing.group->volume * Clamp01(playing.fade), side = 0;
  const Camera* camera = playing.place.point ? _app.Part<Graphics>().MainCamera() : nullptr;
  if (camera) {
    const Vector3 seen = camera->WorldToViewport(*playing.place.point);
    const float x = 2 * seen.x - 1, y = (2 * seen.y - 1) / camera->Aspect();
    const float beyond = std::max(0.0f, std::hypot(x, y) - 0.7f);
    volume /= 1 + 4 * beyond * beyond;
    side = std::clamp(x, -1.0f, 1.0f) * 0.6f;
  }
  playing.voice->left = volume * std::min(1.0f, 1 - side);
  playing.voice->right = volume * std::min(1.0f, 1 + side);
}

// ---- Events

void Sounds::Announce(const std::string& event) {
  int latest = 0;
  for (auto& [name, order] : _announced) latest = std::max(latest, order);
  _announced[event] = latest + 1;
  onEvent(event);
}

bool Sounds::IsLater(const std::string& event, const std::string& than) const {
  auto order = [this](const std::string& name) {
    auto found = _announced.find(name);
    return found == _announced.end() ? 0 : found->second;
  };
  return order(event) > order(than);
}
