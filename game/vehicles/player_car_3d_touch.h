// Steering on pressure-sensitive touch screens: a hard press turns sharply and brakes. A ring under the finger fills up
// to that point.
#pragma once

#include "game/vehicles/player_car.h"

class PlayerCar3DTouch final : public PlayerCar {
 public:
  explicit PlayerCar3DTouch(Car& vehicle) : PlayerCar(vehicle) {}

  void OnAfterFrame() override;

 protected:
  void SteerBy(ButtonState held, float rate) override;

 private:
  float Pressure() const;
  void RenderTouchRing(float pressure);

  bool _touchPressureExceedsLimit = false;
  bool _renderTouchIndicator = false;
  float _touchScale = 1;  // how full the ring is
  Vector2 _touchPositon;
};
