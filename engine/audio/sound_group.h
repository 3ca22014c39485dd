// A sound effect, found by its exact name in content/sounds. It has several variations, and each play takes one at
// random.
#pragma once

#include "engine/audio/audio_clip.h"

class Random;

class SoundGroup : public AudioClip {
 public:
  SoundGroup() { _isStereo = false; }
  static void Describe(Description& d);
  void OnLoaded() override;

  const std::string& Bus() const { return _bus; }
  int Most() const { return _most; }
  void Prepare();  // makes all variations on another thread
  std::shared_ptr<const SampleBuffer> Choose(Random& random);
  float ChoosePitch(Random& random) const;  // as a factor

 private:
  std::shared_ptr<const SampleBuffer> GetVariation(int index);

  std::string _bus;
  int _count = 1;  // variations, each with another seed
  float _pitch = 1;
  float _variety = 0;  // semitones; the pitch of each play differs by up to this
  int _most = 6;       // plays at once; one more ends the oldest
  std::vector<std::shared_ptr<const SampleBuffer>> _variations;
};
