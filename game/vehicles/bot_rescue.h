// Gets a bot away from where it is stuck: it backs out, each time that it comes back there farther and another way.
#pragma once

#include "engine/math/vector.h"
#include "game/vehicles/bot_foresight.h"

class BotRescue {
 public:
  explicit BotRescue(const Car& car) : _car(car) {}

  // Asked at each look round: whether it is to back out now. mayDrive: else it stands still for another reason.
  bool IsNeeded(bool mayDrive);
  BotSteering BackOut(float side) const;  // side: -1 or 1, where it wants to go in the end

 private:
  const Car& _car;
  Vector3 _lastSpot;  // where it last got ahead, and when
  double _lastProgressTime = 0;
  Vector3 _nook;           // where it was stuck last,
  double _backsUntil = 0;  // until when it backs out of there,
  int _tries = 0;          // and how often it has done so before
};
