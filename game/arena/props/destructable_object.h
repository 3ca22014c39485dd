// A thing that vanishes with an effect when a car drives through it, and pops up again later. Each peer has its own
// state.
#pragma once

#include "engine/object/component.h"
#include "engine/time/ease.h"
#include "game/effects/particle_map.h"

class Description;

class DestructableObject : public Component {
 public:
  static void Describe(Description& d);

  void OnTriggerBegin(Collider& other) override;
  void OnDestroy() override;

 private:
  Routine PopBack();

  ParticleMap _particle;
  Ease _easeType = Ease::InOutQuad;
  float _popBackTime = 10;  // seconds
  int _runnerID = -1;
};
