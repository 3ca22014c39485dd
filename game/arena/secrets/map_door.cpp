#include "game/arena/secrets/map_door.h"

#include <algorithm>

#include "engine/object/describe.h"
#include "game/core/string_extensions.h"
#include "game/core/utils.h"
#include "game/effects/audio_manager.h"

REGISTER_TYPE(MapDoor)

void MapDoor::Requirement::Describe(Description& d) { FIELDS(d, Requirement, id, requirementMeet); }

void MapDoor::Describe(Description& d) {
  using M = MapDoor;
  FIELDS(d, M, _requirements, _initializeEnabled, _autoReset, _autoResetTime, _openingTime, _closingTime,
         _onOpeningDoor, _onClosingDoor, _onDoorOpened, _onDoorClosed, _onDoorReset, playSecretMusic);
  d.Operation("EnableRequirement", &M::EnableRequirement).Operation("DisableRequirement", &M::DisableRequirement);
  d.Operation("Reset", &M::Reset);
}

void MapDoor::SetRequirement(const std::string& id, bool requirementMeet) {
  if (!IsEnabled()) return;
  for (Requirement& requirement : _requirements) {
    if (FastCompare(requirement.id, id)) requirement.requirementMeet = requirementMeet;
  }
}

bool MapDoor::AllRequirementsMeet() const {
  return std::all_of(_requirements.begin(), _requirements.end(), [](auto& one) { return one.requirementMeet; });
}

void MapDoor::OnFrame() {
  const bool isMet = AllRequirementsMeet();
  if (_doorState == DoorState::Open && !isMet) _moving = Start(Close());
  if (_doorState != DoorState::Closed || !isMet) return;
  _moving = Start(Open());
  if (_autoReset) Utils::RunDelayedAction(this, {this, &MapDoor::Reset}, _autoResetTime);
}

void MapDoor::Play(const char* sound) const {
  if (auto audio = AudioManager::Instance()) audio->PlaySoundAtTransformAndForget(sound, GetTransform());
}

Routine MapDoor::Open() {
  _doorState = DoorState::Opening;
  _onOpeningDoor();
  Play("EnvDrawBridgeClose");
  auto audio = AudioManager::Instance();
  if (playSecretMusic && audio) {
    audio->PlaySound("UITempleDoor");
    audio->PlaySound("UIHiddenUnlock");
  }
  co_await Seconds(_openingTime);
  _onDoorOpened();
  _doorState = DoorState::Open;
}

Routine MapDoor::Close() {
  _doorState = DoorState::Closing;
  _onClosingDoor();
  if (auto audio = AudioManager::Instance()) audio->PlaySound("UITempleDoor");
  Play("EnvDrawBridgeOpen");
  co_await Seconds(_closingTime);
  _onDoorClosed();
  _doorState = DoorState::Closed;
}

// Stops a running movement, which would otherwise open the door after the reset.
void MapDoor::Reset() {
  Stop(_moving);
  _doorState = DoorState::Closed;
  for (Requirement& requirement : _requirements) requirement.requirementMeet = false;
  _onDoorReset();
  SetEnabled(_initializeEnabled);
}
