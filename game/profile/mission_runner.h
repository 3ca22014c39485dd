// Runs the player's missions during a life: the car reports what it does; the runner counts it, shows the progress, and
// completes and pays missions. Screens that list them after the match have nothing left to pay.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "game/profile/missions.h"

class IMissionDisplay;
class SceneObject;
class Template;

// A mission of the current life.
struct ActiveMission {
  std::string State() const;  // a number: for most missions what is left to do

  std::shared_ptr<QueuedMission> queuedMission;  // shared with the saved state
  const Missions::Mission* missionDef = nullptr;
  float showTimer = 0;  // seconds for which a distance is shown although its target is far
};

class MissionRunner : public Referable {
 public:
  using Metric = MissionStats::Metric;

  std::vector<ActiveMission>& MissionList() { return _missionList; }

  // Begins a life of the player, with the open missions of the day. The display is copied over the car.
  void OnStart(SceneObject& car, const Ref<Template>& display);
  void OnUpdate();  // each frame of the life
  void OnEnd();

  // Reports of the car. They count only between OnStart and OnEnd.
  void ClearDisplay();  // when it is steered for the first time
  void SetMetricValue(Metric metric, float value, bool takeMax);
  void AddToMetricValue(Metric metric, float value);
  void ResetValue(Metric metric);  // for what must be done in one go, and was interrupted
  void AddVehicleKill(PowerupType powerupType, const std::string& vehicleName);  // the player's own vehicle
  void TryToShowPowerupIcon(PowerupType powerupType);  // picked up: shows the missions that need it

 private:
  void Change(Metric metric, const std::function<void(MissionStats&)>& change);
  void CompleteMission(ActiveMission& mission);
  void CreateMissionText(const ActiveMission& mission);
  void AddText(const ActiveMission& mission, float alpha = 1);
  void ShowLost(const ActiveMission& mission, const std::string& colour);

  std::vector<ActiveMission> _missionList;
  Ref<IMissionDisplay> _missionDisplay;
  bool _isLive = false;
  bool _updating = false;  // false while all icons are shown, until the player steers
};
