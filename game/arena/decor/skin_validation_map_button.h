// A plate in the ground that is down while a car of a certain skin stands on it.
#pragma once

#include <cstdint>

#include "engine/object/component.h"
#include "engine/object/event.h"

class Car;
class Description;
class Renderer;

class SkinValidationMapButton : public Component {
 public:
  static void Describe(Description& d);
  bool IsValidationSuccess() const { return _isValidationSuccess; }

  void OnStart() override;
  void OnFrame() override;
  void OnTriggerBegin(Collider& other) override;
  void OnTriggerEnd(Collider& other) override;

 private:
  void Fail();

  uint8_t _skinID = 0;
  WiredEvent<> _onValidationSuccess, _onValidationFailed;
  Ref<Renderer> _skinIndicatorRenderer;  // shows the skin
  bool _isValidationSuccess = false;
  Ref<Car> _currentHoldingVehicle;
};
