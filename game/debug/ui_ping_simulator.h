// Makes the line slower than it is, and shows how slow it is.
#pragma once

#include <string>

#include "game/ui_framework/context.h"
#include "game/ui_framework/context_values.h"

class UIPingSimulator : public UIContext {
 public:
  const ContextMembers& Members() const override;

  Pushed<bool> Visible;
  Pushed<int> CurrentPingText;  // ms there and back
  Pushed<bool> ToggleSimulatePing;
  void ToggleSimulatePingChanged(bool on);
  Pushed<float> SimulatedPing;
  void SimulatedPingChanged(float milliseconds);  // on each of the two ways
  Pushed<std::string> SimulatedPingText;

 private:
  void Simulate() const;
  bool _isOn = false;
  int _lag = 0;
};
