#include "game/debug/ui_ping_simulator.h"

#include <cmath>

#include "engine/network/relay_client.h"
#include "engine/object/app.h"
#include "game/ui_framework/context_members.h"

BINDABLE(UIPingSimulator, UIContext, Visible, CurrentPingText, ToggleSimulatePing, ToggleSimulatePingChanged,
         SimulatedPing, SimulatedPingChanged, SimulatedPingText)

void UIPingSimulator::ToggleSimulatePingChanged(bool on) {
  _isOn = on;
  Simulate();
}

void UIPingSimulator::SimulatedPingChanged(float milliseconds) {
  _lag = static_cast<int>(std::floor(milliseconds));
  SimulatedPingText = std::to_string(_lag);
  Simulate();
}

void UIPingSimulator::Simulate() const {
  App::Current().Part<RelayClient>().SimulateLatency(_isOn ? _lag / 1000.0 : 0);
}
