// Daily missions: small goals for a life in a match. The library "Libraries/mission-library" defines them; a
// QueuedMission in the saved state holds the player's progress.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/object/setting.h"
#include "game/core/powerup_type.h"
#include "game/core/script_library.h"

class Description;
class Sprite;
struct OwnedVehicle;

// Progress of a mission.
class MissionStats {
 public:
  static void Describe(Description& d);

  // Measured quantities. Content uses the names, or the numbers.
  enum class Metric {
    None = 0,
    TimeAlive = 1,         // seconds
    DistanceTraveled = 2,  // this and the other distances: half of what was driven
    AirTime = 3,           // seconds in all
    JumpTime = 4,          // seconds of one jump
    CollisionCount = 5,
    VehiclesDestroyed = 6,
    PropCollision = 7,
    CollectPowerup = 8,
    HealthPickUp = 9,
    KillWithPowerup = 10,
    AvoidPowerups = 12,  // distance since a power-up last did damage
    DontCollide = 13,    // distance since a collision last did damage
    SurviveOnLowHealth = 14,
    ReverseWithoutStopping = 15,
    ReverseInTotal = 16,
    KillWithVehicle = 17,
    CollectCoins = 18,  // crowns
    DestroyCarsUntouched = 19,
    HandBrake = 20,
    HandBrakeStop = 22
  };

  float Data() const { return _data; }
  float PreviousData() const { return _previousData; }
  void AddValue(float value) { SetValue(_data + value, false); }
  void SetValue(float value, bool takeMax);
  void Clear() { _data = _previousData = 0; }

 private:
  float _data = 0;
  float _previousData = 0;
};
const EnumMembers& MembersOf(MissionStats::Metric);

class Missions : public ScriptLibrary<Missions> {
 public:
  static constexpr const char* LibraryName = "Libraries/mission-library";
  static void Describe(Description& d);

  struct Mission {
    enum class Tag { Undefined = -1, Short, Medium, Long };
    enum class Visibility { Always, OnAction, None };  // when the match shows its progress
    static void Describe(Description& d);

    int GetReward(float target) const;  // coins
    int MinReward() const { return GetReward(min); }
    int MaxReward() const { return GetReward(max); }
    std::string DescriptionLocalisationKey() const { return "mission_" + std::to_string(uid) + "_des"; }
    std::string FormatNumber(float number) const;
    Ref<Sprite> GetIcon() const { return Missions::GetIcon(metric); }

    MissionStats::Metric metric = MissionStats::Metric::None;
    bool countDown = true;       // the match shows what is left, not what is done
    bool perGameSession = true;  // to be done in one life
    bool aggressive = false;
    Tag tag = Tag::Undefined;
    float min = 0, max = 0, increments = 0;  // of the target
    float coinMultipler = 0;                 // coins for each unit of the target
    int uid = -1;
    Visibility visibility = Visibility::None;
    std::string numberLocTag = "mission_number";  // text of a number with its unit
  };

  Setting<std::vector<Mission>> TutorialMissionsA{"_tutorialMissionsA"};  // the player's first set
  Setting<std::vector<Mission>> TutorialMissionsB{"_tutorialMissionsB"};  // the second set
  Setting<std::vector<Mission>> StarterMissions{"_missionsStartList"};    // for the first days after those
  Setting<std::vector<Mission>> RandomMissions{"_missionsRandomList"};
  Setting<std::vector<PowerupType>> ValidPowerupList{
      "_validPowerupList",
      {PowerupType::Turret, PowerupType::TurretLeft, PowerupType::TurretRight, PowerupType::TurretRear,
       PowerupType::TurretLeftDouble, PowerupType::TurretRightDouble, PowerupType::TurretSurround,
       PowerupType::TurretSuper, PowerupType::HomingMissile, PowerupType::HomingMissileMultiTargets,
       PowerupType::LandMine, PowerupType::RailGun, PowerupType::ShockShield, PowerupType::ShockShieldDragon,
       PowerupType::Teleport, PowerupType::Trebuchet}};  // for missions with KillWithPowerup
  // A match shows what is left only below these values; for distances also during the first seconds.
  Setting<float> MinTimeToShowTimedMission{"_minTimeToShowTimedMission", 30};                // seconds
  Setting<float> MinDistanceToShowDistanceMission{"_minDistanceToShowDistanceMission", 50};  // metres
  Setting<float> DistanceDisplayTimer{"_distanceDisplayTimer", 5};                           // seconds

  static const Mission* GetByUID(int uid);
  static Ref<Sprite> GetIcon(MissionStats::Metric metric);

 private:
  struct IconMapping {
    static void Describe(Description& d);
    MissionStats::Metric metric = MissionStats::Metric::None;
    Ref<Sprite> icon;
  };
  std::vector<IconMapping> _iconMappings;
  Ref<Sprite> _defaultMissionIcon;
};
const EnumMembers& MembersOf(Missions::Mission::Tag);
const EnumMembers& MembersOf(Missions::Mission::Visibility);

// A mission of the player's current set, with its progress.
class QueuedMission {
 public:
  static void Describe(Description& d);
  QueuedMission() = default;
  // Chooses a random target that keeps the rewards of the set within maxReward, and adds its own reward to
  // currentRewards.
  QueuedMission(const Missions::Mission& mission, int& currentRewards, int maxReward);

  const Missions::Mission* GetDef() const { return Missions::GetByUID(id); }  // null if the library does not have it
  int Reward() const;
  bool IsReached() const { return value <= stats.Data(); }
  std::string GetDescription() const;  // a sentence that tells what to do
  // Finds the vehicle to drive after the player's vehicles have changed, or takes the first one.
  void KeepVehicle(const std::vector<OwnedVehicle>& former);

  int id = -1;
  MissionStats stats;
  float value = 0;      // the target
  int secondValue = 0;  // the power-up to kill with, or the index of the vehicle among the owned ones
  bool done = false;
  int64_t timeFinishedEpochSeconds = -1;

 private:
  int ChoosePowerup() const;
};

// Shared with the running match, which may last longer than the day's set.
template <>
struct FieldKind<std::shared_ptr<QueuedMission>> {
  static bool Read(const Value& value, std::shared_ptr<QueuedMission>& field, FieldReader& reader);
  static Value Write(const std::shared_ptr<QueuedMission>& field);
};
