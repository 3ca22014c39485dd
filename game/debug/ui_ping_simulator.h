// Simulates latency, and shows the present ping.
#pragma once

#include <string>

#include "game/ui_framework/context.h"
#include "game/ui_framework/context_values.h"

class UIPingSimulator : public UIContext {
 public:
  const ContextMembers& Members() const override;

  Pushed<bool> Visible;
  Pushed<int> CurrentPingText;  // round trip, in ms
  Pushed<bool> ToggleSimulatePing;
  void ToggleSimulatePingChanged(bool on);
  Pushed<float> SimulatedPing;
  void SimulatedPingChanged(float milliseconds);  // added in each direction
  Pushed<std::string> SimulatedPingText;

 private:
  void Simulate() const;
  bool _isOn = false;
  int _lag = 0;
};
