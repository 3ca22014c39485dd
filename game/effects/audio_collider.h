// On the box with which a car pushes loose things: makes their bumps heard.
#pragma once

#include "engine/object/component.h"

class Car;

class AudioCollider : public Component {
 public:
  void Init(Car& vehicle);
};
