// Progress of missions: small signs that follow the player's car, and a badge for each completed mission. A mission
// gets a slot with its first text and keeps it.
#pragma once

#include <map>
#include <queue>
#include <vector>

#include "engine/object/component.h"
#include "engine/time/routine.h"
#include "game/profile/mission_display.h"
#include "game/profile/mission_runner.h"

class Description;
class SceneObject;
class Transform;
class WorldPicture;
class WorldText;

class MissionDisplay : public Component, public IMissionDisplay {
 public:
  static void Describe(Description& d);
  void AddDisplay(const Ref<Sprite>& icon, const std::string& text, int id, float lockTime, float displayTime,
                  float alpha) override;
  void ClearAll() override;
  void QueueMissionComplete(const ActiveMission& mission) override { _completedMissions.push(mission); }
  void ProcessMissionComplete() override;

  void OnCreate() override;
  void OnLateFrame() override;

 private:
  struct DisplayMap {
    int idx = -1;            // index of its slot; -1 if none was free
    float displayTimer = 0;  // seconds until it fades out
    float lockTimer = 0;     // until it ends, only texts that lock the display themselves are shown
  };
  void Show(const DisplayMap& display, const std::string& text, float alpha);
  void Appear(Transform& sign, float height) const;
  void Vanish(Transform& sign) const;
  Routine ShowCompleted();

  // Set in its template; the times are in seconds.
  float _displayTime = 1, _displayCompleteTime = 1, _easeOutTime = 0.25f, _easeInTime = 0.25f;
  std::vector<Ref<WorldPicture>> _icons;  // of the slots
  std::vector<Ref<WorldText>> _displays;  // their texts
  Ref<SceneObject> _missionComplete;      // the badge
  Ref<WorldPicture> _missionCompleteIcon;

  std::map<int, DisplayMap> _textDisplayMap;  // by the mission's id
  std::queue<ActiveMission> _completedMissions;
  int _currentIndex = 0;  // the next free slot
  bool _isProcessing = false;
};
