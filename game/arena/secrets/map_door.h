// A door that is open as long as all its requirements are met. Events that a level wires to it report them.
#pragma once

#include <string>
#include <vector>

#include "engine/object/component.h"
#include "engine/object/event.h"

class Description;

class MapDoor : public Component {
 public:
  static void Describe(Description& d);

  struct Requirement {
    static void Describe(Description& d);
    std::string id;  // compared ignoring case
    bool requirementMeet = false;
  };

  void EnableRequirement(std::string id) { SetRequirement(id, true); }
  void DisableRequirement(std::string id) { SetRequirement(id, false); }
  void SetRequirement(const std::string& id, bool requirementMeet);  // ignored while the door is disabled
  bool AllRequirementsMeet() const;
  void Reset();  // closes it and clears all requirements

  void OnFrame() override;

 private:
  enum class DoorState : int { Open, Closed, Opening, Closing };
  Routine Open();
  Routine Close();
  void Play(const char* sound) const;

  std::vector<Requirement> _requirements;
  bool _initializeEnabled = false;  // whether it is enabled after a reset
  bool _autoReset = false;
  float _autoResetTime = 0;  // seconds from the start of the opening
  float _openingTime = 0.5f, _closingTime = 0.5f;
  WiredEvent<> _onOpeningDoor, _onClosingDoor, _onDoorOpened, _onDoorClosed, _onDoorReset;
  bool playSecretMusic = false;
  DoorState _doorState = DoorState::Closed;
  RoutineHandle _moving;
};
