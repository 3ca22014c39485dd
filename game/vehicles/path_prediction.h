// Looks a second ahead for a bot: it reckons where the car would be by each way of steering, and whether there is
// ground.
#pragma once

#include "engine/math/vector.h"

class Car;
class Navigation;

struct BotSteering {
  float direction = 0;  // -1 left, 0 or 1 right
  bool brakes = false;
};

class PathPrediction {
 public:
  explicit PathPrediction(const Car& car);

  // What is wanted, or else what keeps the car on the ground longest. side: -1 or 1, where it wants to go in the end.
  BotSteering Choose(const BotSteering& wanted, float side) const;
  bool IsGroundBehind() const;
  float FullTurn() const;  // how quickly the car turns, in radians per second

 private:
  float SecondsOnGround(const BotSteering& steering, float horizon) const;

  const Car& _car;
  const Navigation& _navigation;
};
