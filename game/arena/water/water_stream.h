// A spray that flies in an arc from a nozzle to its target.
#pragma once

#include <string>

#include "engine/math/curve.h"
#include "engine/object/component.h"
#include "engine/time/ease.h"

class Description;
class RigidBody;
class Transform;

class WaterStream : public Component {
 public:
  static void Describe(Description& d);
  void Spary(float time, Ref<Transform> from, Ref<Transform> target);  // takes so many seconds
  void SprayAt(Ref<Transform> target, Ref<RigidBody> body);            // from the nozzle, as water guns tell it

 private:
  void UpdateSpray(float part);  // of the way

  Curve _heightCurve;           // of the arc, over the way, as a part of its length
  float _heightAdjustment = 1;  // that is divided by it
  Ease _ease = Ease::InCubic;
  float _sprayTime = 0.5f;
  Ref<Transform> _nozzle;
  std::string _sound;  // group that is heard there with each spray
  Ref<Transform> _fromTransform, _targetTransform;
  float _distance = 0;
};
