// Counts how often heavy cars ram something at high speed, until it breaks.
#pragma once

#include "engine/object/component.h"
#include "engine/object/event.h"

class Description;

class RamArea : public Component {
 public:
  static void Describe(Description& d);
  void Reset() { _ramPerformed = 0; }

  void OnTriggerBegin(Collider& other) override;

 private:
  int _totalRamNeeded = 3;
  float _velocityThreshold = 5;  // metres per second
  float _massThreshold = 2;      // of the car's mass tag
  WiredEvent<> _onRam;
  WiredEvent<> _onRamRequirementMeet;
  int _ramPerformed = 0;
};
