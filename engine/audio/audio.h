// All sound of one App: its clock, its mix and the loudspeaker. Without a loudspeaker everything runs as with one, and
// each Step hears as much as it lasts. A part of App; the game plays through Sounds and AudioSource.
#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "engine/audio/mixer.h"
#include "engine/object/ref.h"

class App;
class AudioMix;

class Audio {
 public:
  explicit Audio(App& app);
  ~Audio();
  Audio(const Audio&) = delete;

  // Seconds of sound so far; what is to begin at a moment of this clock begins at exactly that sample.
  double Time() const;
  void Play(std::shared_ptr<Voice> voice);

  int FindBus(std::string_view name) const;  // of the content's mix; 0, that of all sound, when there is none
  void SetBusPaused(std::string_view name, bool isPaused);

  // Moves the mix into one of its states.
  void MoveTo(std::string_view snapshot, float seconds);
  void SetValue(std::string_view name, float value);
  float GetValue(std::string_view name) const;  // 0 before it was set

  void SetPaused(bool isPaused);  // the clock too

  // For an App without a loudspeaker: from now on it has real sound instead of silence. What the last Step heard, left
  // and right in turn.
  void Listen();
  const std::vector<float>& Heard() const { return _heard; }

 private:
  struct Loudspeaker;
  struct Sounding {  // what a bus does to its sounds
    float volume = 1, lowPass = Mixer::NoLowPass;
  };
  struct BusState {
    Sounding now, from, to;  // as the snapshots say
    float elapsed = 0, duration = 0;
    bool isMoving = false;
    float ownVolume = 1;  // as the game's values say
  };

  void Update();
  void Move(int bus, float seconds);
  void Apply(int bus);
  int FindValue(std::string_view name) const;

  App& _app;
  Ref<AudioMix> _mix;
  std::unique_ptr<Mixer> _mixer;
  std::vector<BusState> _states;
  std::vector<float> _values;
  std::vector<std::shared_ptr<Voice>> _voices;  // the mixer knows them by address
  double _toHear = 0;                           // samples
  std::vector<float> _heard;
  std::unique_ptr<Loudspeaker> _loudspeaker;  // closes first
};
