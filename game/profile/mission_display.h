// Shows the missions of a life as small texts over the player's car. The template that the game manager names has a
// component with this interface; each life gets a copy of it.
#pragma once

#include <string>

#include "engine/object/ref.h"

struct ActiveMission;
class Sprite;

class IMissionDisplay {
 public:
  virtual ~IMissionDisplay() = default;

  // Shows or replaces the text with that id. While it is locked, only a call with a lock time of its own changes it.
  // Times are in seconds; displayTime comes on top of the display's own.
  virtual void AddDisplay(const Ref<Sprite>& icon, const std::string& text, int id, float lockTime, float displayTime,
                          float alpha) = 0;
  virtual void ClearAll() = 0;  // they fade
  virtual void QueueMissionComplete(const ActiveMission& mission) = 0;
  virtual void ProcessMissionComplete() = 0;  // from now on shows what is queued, one after the other
};
