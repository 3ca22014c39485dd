// A crown that pops up on a vehicle's roof when the vehicle gets one from a distance.
#pragma once

#include "engine/object/component.h"

class Car;
class Description;

class CoinRoofPopout : public Component {
 public:
  static void Describe(Description& d);

  void Init(Car& car, float delay, float popoutTime);  // seconds until it appears, and how long it stays

  void OnFrame() override;
  void OnDisable() override;

 private:
  Ref<SceneObject> _coin;
  Ref<Car> _car;
  float _delay = 0, _popoutTime = 0;
  double _initTime = 0;  // real time
};
