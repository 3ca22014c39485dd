// Makes a place heard: a waterfall, a forge, the air of an arena. It sounds while it is active, between two events that
// the game announces.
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
  bool _isEverywhere = false;  // not only at its place
  float _volume = 1;
  Vector2 _pause;  // seconds from one play to the next, by chance between the two; none: a loop
  RoutineHandle _playing;
};
