// Small texts over the player's car that show the missions of a life. The template that the game manager names has a
// component with this interface, and each life gets a copy of the template.
#pragma once

#include <string>

#include "engine/object/ref.h"

struct ActiveMission;
class Sprite;

class IMissionDisplay {
 public:
  virtual ~IMissionDisplay() = default;

  // Shows or replaces the text with that id. While it is locked, only a call with a lock time of its own changes it.
  // Times are in seconds; displayTime is added to the display's own.
  virtual void AddDisplay(const Ref<Sprite>& icon, const std::string& text, int id, float lockTime, float displayTime,
                          float alpha) = 0;
  virtual void ClearAll() = 0;  // fades them out
  virtual void QueueMissionComplete(const ActiveMission& mission) = 0;
  virtual void ProcessMissionComplete() = 0;  // from then on shows the queued missions, one after the other
};
