// A sound described in text: synthesiser layers and a tune, mixed. Music is in content/Music. The samples are made on
// another thread when they are first needed.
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

  void Load();                           // starts to make the samples
  void Unload() { _samples = nullptr; }  // voices that still play them keep them
  bool IsLoaded() const { return _samples && _samples->IsReady(); }
  int64_t Length() const;  // in samples; known before they are made
  bool Loops() const { return _loops; }
  std::shared_ptr<const SampleBuffer> GetSamples();  // also calls Load

  // Makes the samples within the call. Each seed gives another variation.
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
  float _layerVolume = 0;  // decibels, relative to the tune
  Tune _tune;
  std::shared_ptr<const SampleBuffer> _samples;
};
