// A ball swung by a TransformAnimator, which hurts and throws back whom it meets.
#pragma once

#include <unordered_map>

#include "engine/object/component.h"
#include "game/effects/particle_map.h"

class Description;
class TransformAnimator;

class SpikeBall : public Component {
 public:
  static void Describe(Description& d);

  void OnEnable() override;
  void OnFrame() override;
  void OnTriggerBegin(Collider& other) override;

 private:
  Routine Scrape();

  ParticleMap _hitParticle, _scrapeParticle;
  Ref<TransformAnimator> _transformAnimator;
  // It scrapes over the ground while the animator's curve is so near to that value.
  float _scrapeRange = 0.125f;
  float _scrapeTime = 0.5f;
  int _damage = 20;
  float _kickBackAmount = 10;  // of its way in a frame, in metres per second
  float _damageRate = 2;       // seconds for which it spares a car after a hit

  Vector3 _lastPosition;
  Vector3 _velocity;  // in metres per frame
  bool _scraping = false, _isLow = false;
  std::unordered_map<int, double> _sparedUntil;  // by the cars' view ids
};
