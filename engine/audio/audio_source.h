// Plays clips at exact moments of the Audio clock.
#pragma once

#include <memory>
#include <string>

#include "engine/object/component.h"

class AudioClip;
struct Voice;

class AudioSource : public Component {
 public:
  static void Describe(Description& d);

  // Holds for the next play; one that has begun or waits keeps its own.
  void SetClip(Ref<AudioClip> clip) { _clip = clip; }
  const Ref<AudioClip>& Clip() const { return _clip; }

  // Beside what this source plays already. A moment that is past begins as far into the clip.
  void PlayAt(double time);
  void EndAt(double time);  // of the play that was asked for last
  void Stop();              // of all

  // Of the play that was asked for last, in samples.
  int64_t Position() const;

  void OnDestroy() override { Stop(); }

 private:
  Ref<AudioClip> _clip;
  std::string _bus;
  float _volume = 1;
  std::vector<std::shared_ptr<Voice>> _voices;
};
