// The weather of an arena: how hard it rains, over the time of the game.
#pragma once

#include "engine/math/curve.h"
#include "engine/math/vector.h"
#include "engine/object/component.h"

class Description;
class ParticleSystem;

class Rain : public Component {
 public:
  static void Describe(Description& d);

  void OnLateFrame() override;
  void OnDisable() override;

 private:
  Ref<ParticleSystem> _rain;  // follows the camera
  Curve _weatherIntensity;    // 0 to 1, over seconds; repeats
  Vector2 _rainStrength;      // drops per second at intensities 0 and 1
};
