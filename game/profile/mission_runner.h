// Lets the player's missions go on during a life: the car reports what it does, the runner counts, shows, completes and
// pays. Whoever shows the list after the match has nothing left to pay.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "game/profile/missions.h"

class IMissionDisplay;
class SceneObject;
class Template;

// A mission that takes part in a match.
struct ActiveMission {
  std::string State() const;  // a number: in most missions what is still to do

  std::shared_ptr<QueuedMission> queuedMission;  // the one of the saved state
  const Missions::Mission* missionDef = nullptr;
  float showTimer = 0;  // seconds for which a distance is shown although its end is far
};

class MissionRunner : public Referable {
 public:
  using Metric = MissionStats::Metric;

  std::vector<ActiveMission>& MissionList() { return _missionList; }

  // A life of the player's begins, with the missions of the day that are still to do, and ends. The display is copied
  // over the car.
  void OnStart(SceneObject& car, const Ref<Template>& display);
  void OnUpdate();  // in each frame of it
  void OnEnd();

  // Reports of the car, which count only during such a life.
  void ClearDisplay();  // it was steered for the first time
  void SetMetricValue(Metric metric, float value, bool takeMax);
  void AddToMetricValue(Metric metric, float value);
  void ResetValue(Metric metric);  // what was to be done in one go has to begin anew
  void AddVehicleKill(PowerupType powerupType, const std::string& vehicleName);  // made by that vehicle of the player's
  void TryToShowPowerupIcon(PowerupType powerupType);                            // picked up: it may serve a mission

 private:
  void Change(Metric metric, const std::function<void(MissionStats&)>& change);
  void CompleteMission(ActiveMission& mission);
  void CreateMissionText(const ActiveMission& mission);
  void AddText(const ActiveMission& mission, float alpha = 1);
  void ShowLost(const ActiveMission& mission, const std::string& colour);

  std::vector<ActiveMission> _missionList;
  Ref<IMissionDisplay> _missionDisplay;
  bool _isLive = false;
  bool _updating = false;  // not while all icons are shown, until the player steers
};
