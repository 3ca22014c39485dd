// Predicts a bot's path for about a second: simulates each way of steering and checks for ground.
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

  // Returns the wanted steering if it is safe, else the one that keeps the car on the ground longest. side: -1 or 1,
  // where the destination lies.
  BotSteering Choose(const BotSteering& wanted, float side) const;
  bool IsGroundBehind() const;
  float FullTurn() const;  // how quickly the car turns, in radians per second

 private:
  float SecondsOnGround(const BotSteering& steering, float horizon) const;

  const Car& _car;
  const Navigation& _navigation;
};
