// The last help for a car that wants to drive and does not get away, when steering (StuckRecovery) has come to nothing:
// it leaps to open ground, and farther each time that this was in vain.
#pragma once

#include <optional>

#include "engine/math/vector.h"

class Car;

class CarLeap {
 public:
  explicit CarLeap(Car& car) : _car(car) {}

  void OnStep(bool isHung);  // isHung: its wheels can do nothing about it

 private:
  struct Landing {
    Vector3 place, way;  // where it can drive on to
  };
  bool IsWaiting() const;
  void Leap();
  std::optional<Landing> FindLanding(float distance) const;
  bool IsAirFree(const Vector3& landing) const;

  Car& _car;
  Vector3 _spot;         // where it has not got away from,
  float _stuckTime = 0;  // and for how many seconds it has tried
  int _leaps = 0;        // shortly after each other
  double _leaptAt = -1000;
  Vector3 _leaptFrom;
};
