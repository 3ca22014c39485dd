// A piece of sound as text: layers of the synthesiser and a tune, mixed. Music stands in content/Music. Its samples are
// made beside the running game when somebody wants them.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "engine/audio/synth.h"
#include "engine/audio/synth_queue.h"
#include "engine/audio/tune.h"
#include "engine/object/asset.h"

class AudioClip : public Asset {
 public:
  static void Describe(Description& d);
  void OnLoaded() override;

  void Load();                           // begins with it
  void Unload() { _samples = nullptr; }  // a voice that plays it keeps it
  bool IsLoaded() const { return _samples && _samples->IsReady(); }
  int64_t Length() const;  // in samples; known at once
  bool Loops() const { return _loops; }
  std::shared_ptr<const SampleBuffer> GetSamples();  // loads it

  // The sound itself, made inside the call. Each seed gives another one of its kind.
  Waveform Make(uint64_t seed = 0, std::stop_token stop = {}) const { return GetRecipe(seed)(stop); }

 protected:
  std::shared_ptr<const SampleBuffer> Record(uint64_t seed) const;
  bool _isStereo = true;

 private:
  SynthQueue::Recipe GetRecipe(uint64_t seed) const;

  float _length = 0;  // seconds; 0: as long as the tune
  bool _loops = false;
  float _loudness = -20;  // decibels, see loudness.h
  std::vector<SoundLayer> _layers;
  float _layerVolume = 0;  // decibels, against the tune
  Tune _tune;
  std::shared_ptr<const SampleBuffer> _samples;
};
