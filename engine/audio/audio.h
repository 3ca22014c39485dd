// The audio output of one App: its clock, its mix and the loudspeaker. Without a loudspeaker everything runs the same,
// and each Step mixes as much sound as it lasts. A part of App; the game plays sounds by Sounds and AudioSource.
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

  // Seconds of sound so far. Sounds that are scheduled by this clock begin at the exact sample.
  double Time() const;
  void Play(std::shared_ptr<Voice> voice);

  int FindBus(std::string_view name) const;  // of the content's mix; 0, the master bus, if there is none
  void SetBusPaused(std::string_view name, bool isPaused);

  // Fades to a snapshot of the mix.
  void MoveTo(std::string_view snapshot, float seconds);
  void SetValue(std::string_view name, float value);
  float GetValue(std::string_view name) const;  // 0 before it was set

  void SetPaused(bool isPaused);  // the clock too

  // For an App without a loudspeaker: makes it synthesise real sound instead of silence. Heard returns what the last
  // Step mixed, left and right interleaved.
  void Listen();
  const std::vector<float>& Heard() const { return _heard; }

 private:
  struct Loudspeaker;
  struct Sounding {  // settings of a bus
    float volume = 1, lowPass = Mixer::NoLowPass;
  };
  struct BusState {
    Sounding now, from, to;  // from the snapshots
    float elapsed = 0, duration = 0;
    bool isMoving = false;
    float ownVolume = 1;  // from the game's values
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
  std::vector<std::shared_ptr<Voice>> _voices;  // the mixer keeps pointers to them
  double _toHear = 0;                           // samples still to mix, without a loudspeaker
  std::vector<float> _heard;
  std::unique_ptr<Loudspeaker> _loudspeaker;  // destroyed first
};
