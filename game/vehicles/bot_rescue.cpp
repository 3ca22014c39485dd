#include "game/vehicles/bot_rescue.h"

#include <algorithm>

#include "engine/object/app.h"
#include "game/vehicles/car.h"

namespace {

constexpr float Progress = 2.5f;  // metres: who does not get so far in that time is stuck
constexpr double TimeUntilStuck = 1.5, TimeToBackOut = 0.8;
constexpr float SizeOfNook = 5;  // metres
constexpr double TimeToLeaveNook = 4;
constexpr float FastestBack = 3;  // metres per second

}  // namespace

bool BotRescue::IsNeeded(bool mayDrive) {
  const double now = _car.GetApp().clock.Now();
  if (now < _backsUntil) return true;
  const Vector3 position = _car.GetTransform().Position();
  if (!mayDrive || Distance(position, _lastSpot) > Progress) {
    _lastSpot = position;
    _lastProgressTime = now;
  }
  if (now - _lastProgressTime < TimeUntilStuck) return false;
  const bool isAgain = Distance(position, _nook) < SizeOfNook && now - _backsUntil < TimeToLeaveNook;
  _tries = isAgain ? _tries + 1 : 0;
  _nook = position;
  _backsUntil = _lastProgressTime = now + TimeToBackOut * (1 + 0.5 * std::min(_tries, 4));
  return true;
}

// Backwards where there is ground: straight, as between walls it cannot turn, and if that was no good, to one side or
// the other. Who cannot go back has to turn on the spot.
BotSteering BotRescue::BackOut(float side) const {
  const bool isSlow = Dot(_car.VelocityVector(), _car.GetTransform().Forward()) > -FastestBack;
  const bool isDesperate = _tries > 5;  // better wet than here for ever
  const bool mayReverse = isDesperate || BotForesight(_car).IsGroundBehind();
  const float direction = _tries % 3 == 0 && mayReverse ? 0 : _tries % 3 == 1 ? side : -side;
  return {direction, isSlow && mayReverse};
}
