// Last resort for a stuck car, after steering (StuckRecovery) has failed: it leaps to open ground, and farther each
// time that this does not help.
#pragma once

#include <optional>

#include "engine/math/vector.h"

class Car;

class CarLeap {
 public:
  explicit CarLeap(Car& car) : _car(car) {}

  void OnStep(bool isHung);  // isHung: its wheels cannot free it

 private:
  struct Landing {
    Vector3 place, way;  // way: the direction in which it can drive on
  };
  bool IsWaiting() const;
  void Leap();
  std::optional<Landing> FindLanding(float distance) const;
  bool IsAirFree(const Vector3& landing) const;

  Car& _car;
  Vector3 _spot;         // centre of the area that it has not left,
  float _stuckTime = 0;  // and the seconds that it has tried
  int _leaps = 0;        // in quick succession
  double _leaptAt = -1000;
  Vector3 _leaptFrom;
};
