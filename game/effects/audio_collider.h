// On the box with which a car pushes loose things: makes their bumps heard.
#pragma once

#include "engine/object/component.h"
#include "game/effects/audio_types.h"

class Car;

// A loose thing in the arena that sounds when a car touches it.
class SoundingProp {
 public:
  virtual ~SoundingProp() = default;
  virtual AudioTypes::AudioMaterial SoundMaterial() const = 0;
};

class AudioCollider : public Component {
 public:
  void Init(Car& vehicle);
  void OnContactBegin(const Contact& contact) override;

 private:
  Ref<Car> _vehicle;
};
