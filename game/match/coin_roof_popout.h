// A crown that pops up on a vehicle's roof, for one that it has got from afar.
#pragma once

#include "engine/object/component.h"

class Car;
class Description;

class CoinRoofPopout : public Component {
 public:
  static void Describe(Description& d);

  void Init(Car& car, float delay, float popoutTime);  // seconds until it is there, and for which it stays

  void OnFrame() override;
  void OnDisable() override;

 private:
  Ref<SceneObject> _coin;
  Ref<Car> _car;
  float _delay = 0, _popoutTime = 0;
  double _initTime = 0;  // real time
};
