// Plays clips at exact times of the Audio clock.
#pragma once

#include <memory>
#include <string>

#include "engine/object/component.h"

class AudioClip;
struct Voice;

class AudioSource : public Component {
 public:
  static void Describe(Description& d);

  // Applies to the next play; scheduled and running ones keep their clip.
  void SetClip(Ref<AudioClip> clip) { _clip = clip; }
  const Ref<AudioClip>& Clip() const { return _clip; }

  // Plays the clip in addition to those that play already. If the time is past, the clip begins where it would
  // be by now.
  void PlayAt(double time);
  void EndAt(double time);  // ends the latest play
  void Stop();              // stops all plays

  // Of the latest play, in samples.
  int64_t Position() const;

  void OnDestroy() override { Stop(); }

 private:
  Ref<AudioClip> _clip;
  std::string _bus;
  float _volume = 1;
  std::vector<std::shared_ptr<Voice>> _voices;
};
