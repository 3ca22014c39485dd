// Ambient sound of a place: a waterfall, a forge, the air of an arena. It plays while it is active, from one event that
// the game announces to another.
#pragma once

#include <string>

#include "engine/math/vector.h"
#include "engine/object/component.h"

class SoundEmitter : public Component {
 public:
  static void Describe(Description& d);

  void OnCreate() override;
  void OnEnable() override;
  void OnDisable() override;
  void OnDestroy() override;

 private:
  void Hear(std::string event);
  void Begin();
  void End();
  Routine PlayAgainAndAgain();

  std::string _group;
  std::string _startEvent = "StartEnvEmitters", _stopEvent = "StopEnvEmitters";
  bool _isEverywhere = false;  // equally loud everywhere
  float _volume = 1;
  Vector2 _pause;  // seconds between plays, at random between the two; 0: one play, usually a loop
  RoutineHandle _playing;
};
