// A place whose roof comes down on the cars below it, some time after the first one has driven in.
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
  void SnapCarPosition(Car& car) const;  // so that all peers see it under the roof, or outside

  float _time = 10;      // seconds until the collapse
  float _resetTime = 1;  // and from there until all is as before
  WiredEvent<> _onReset, _onCollapsing, _onCollapsed;
  State _state = State::Idle;
  std::vector<Ref<Car>> _vehicleInsideArea;
};
