// Plays the sounds of bumps. Belongs on the kinematic collider with which a car pushes loose things.
#pragma once

#include "engine/object/component.h"
#include "game/effects/audio_types.h"

class Car;

// A loose thing that makes a sound when a car touches it.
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
