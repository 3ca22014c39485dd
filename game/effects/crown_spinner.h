// Spins the crown over a vehicle: faster with each crown that it gets, then slowing down.
#pragma once

#include "engine/object/component.h"
#include "engine/object/transform.h"

class Car;
class Description;
class WorldText;

class CrownSpinner : public Component {
 public:
  static void Describe(Description& d);
  float Velocity() const { return _velocity; }  // degrees a second

  void OnEnable() override;
  void OnFrame() override;

 private:
  void OnScored();

  Ref<Transform> _spinner;
  Ref<Car> _car;
  float _baseSpinRate = 10, _maxDegreePerSecond = 720;
  float _accelerationPerPoint = 100, _decelerationPerSecond = 50;
  Ref<WorldText> _rpmCounter;
  bool _showRPM = false;
  int _lastScore = 0;
  float _velocity = 0;
};
