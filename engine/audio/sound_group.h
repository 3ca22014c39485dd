// A sound of the game, found by its exact name in content/sounds: some variations, of which each play takes one.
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
  void Prepare();  // makes all variations beside the game
  std::shared_ptr<const SampleBuffer> Choose(Random& random);
  float ChoosePitch(Random& random) const;  // as a factor

 private:
  std::shared_ptr<const SampleBuffer> GetVariation(int index);

  std::string _bus;
  int _count = 1;  // variations, made with other seeds
  float _pitch = 1;
  float _variety = 0;  // semitones by which the pitch of each play may be higher or lower
  int _most = 6;       // that sound at once: one more ends the oldest
  std::vector<std::shared_ptr<const SampleBuffer>> _variations;
};
