// Plays as somebody does who holds the game for the first time: drives to what shines, sees edges late, never brakes,
// and fires some seconds after picking up. Holds real keys, so the car has all the help that a player's has.
#pragma once

#include "engine/math/vector.h"
#include "engine/object/ref.h"

class App;
class Car;

class Newcomer {
 public:
  // steers: else the hands lie in the lap.
  Newcomer(App& app, bool steers) : _app(app), _steers(steers) {}
  void OnFrame();  // a new vehicle for each life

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
  int _wish = 0;  // -1 left, 0 or 1 right: what the fingers do at the next look
  double _armedAt = 0;
};
