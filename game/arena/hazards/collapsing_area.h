// An area whose roof falls on the cars below, some time after the first one has driven in.
#pragma once

#include <vector>

#include "engine/object/component.h"
#include "engine/object/event.h"

class Car;
class Description;

class CollapsingArea : public Component {
 public:
  static void Describe(Description& d);
  void Collapse();
  void Reset();  // does nothing during a countdown, which is the same for all players

  void OnTriggerBegin(Collider& other) override;
  void OnTriggerEnd(Collider& other) override;

 private:
  enum class State : int { Idle, Collapsing, Collapsed };
  void BeginCountdown();
  void End();
  void SnapCarPosition(Car& car) const;  // so that all peers agree whether it is under the roof

  float _time = 10;      // seconds until the collapse
  float _resetTime = 1;  // seconds from the collapse to the reset
  WiredEvent<> _onReset, _onCollapsing, _onCollapsed;
  State _state = State::Idle;
  std::vector<Ref<Car>> _vehicleInsideArea;
};
