// Simulates a beginner: drives to crowns and boxes, notices edges late, never brakes, and fires some seconds after
// picking up a power-up. Presses real keys, so the car gets all the assistance that a player's car has.
#pragma once

#include "engine/math/vector.h"
#include "engine/object/ref.h"

class App;
class Car;

class Newcomer {
 public:
  // If `steers` is false, no key is pressed.
  Newcomer(App& app, bool steers) : _app(app), _steers(steers) {}
  void OnFrame();  // creates a new vehicle for each life

 private:
  void Begin();
  void Look();
  Vector3 ChooseAim() const;
  bool IsWayFree(const Vector3& thing) const;
  float SecondsOnGround(int key) const;

  App& _app;
  bool _steers;
  Ref<Car> _car;
  Vector3 _aim;
  double _aimedAt = 0, _nextLook = 0;
  int _wish = 0;  // steering at the next look: -1 left, 0 or 1 right
  double _armedAt = 0;
};
