// Missions: small goals for a life in a match, of which the player has a few each day. The library
// "Libraries/mission-library" defines them; what is left to do of one is a QueuedMission in the saved state.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/object/setting.h"
#include "game/core/powerup_type.h"
#include "game/core/script_library.h"

class Description;
class Sprite;

// How far a mission has come.
class MissionStats {
 public:
  static void Describe(Description& d);

  // What it measures. Content and reports know the numbers.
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
    enum class Visibility { Always, OnAction, None };  // when the match shows its state
    static void Describe(Description& d);

    int GetReward(float target) const;  // coins
    int MinReward() const { return GetReward(min); }
    int MaxReward() const { return GetReward(max); }
    std::string DescriptionLocalisationKey() const { return "mission_" + std::to_string(uid) + "_des"; }
    std::string FormatNumber(float number) const;
    Ref<Sprite> GetIcon() const { return Missions::GetIcon(metric); }

    MissionStats::Metric metric = MissionStats::Metric::None;
    bool countDown = true;       // the match shows what is missing, not what is done
    bool perGameSession = true;  // to be done in one life
    bool aggressive = false;
    Tag tag = Tag::Undefined;
    float min = 0, max = 0, increments = 0;  // of the target
    float coinMultipler = 0;                 // coins for each unit of the target
    int uid = -1;
    Visibility visibility = Visibility::None;
    std::string numberLocTag = "mission_number";  // text of a number with its unit
  };

  Setting<std::vector<Mission>> TutorialMissionsA{"_tutorialMissionsA"};  // the first set of all
  Setting<std::vector<Mission>> TutorialMissionsB{"_tutorialMissionsB"};  // the second
  Setting<std::vector<Mission>> StarterMissions{"_missionsStartList"};    // for the first days after those
  Setting<std::vector<Mission>> RandomMissions{"_missionsRandomList"};
  Setting<std::vector<PowerupType>> ValidPowerupList{
      "_validPowerupList",
      {PowerupType::Turret, PowerupType::TurretLeft, PowerupType::TurretRight, PowerupType::TurretRear,
       PowerupType::TurretLeftDouble, PowerupType::TurretRightDouble, PowerupType::TurretSurround,
       PowerupType::TurretSuper, PowerupType::HomingMissile, PowerupType::HomingMissileMultiTargets,
       PowerupType::LandMine, PowerupType::RailGun, PowerupType::ShockShield, PowerupType::ShockShieldDragon,
       PowerupType::Teleport, PowerupType::Trebuchet}};  // to kill with
  // From here on a match shows what is left; of distances also in the first seconds.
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

// A mission that the player works on.
class QueuedMission {
 public:
  static void Describe(Description& d);
  QueuedMission() = default;
  // Draws its target so that the rewards of its set stay below maxReward, and adds its own to currentRewards.
  QueuedMission(const Missions::Mission& mission, int& currentRewards, int maxReward);

  const Missions::Mission* GetDef() const { return Missions::GetByUID(id); }  // none: it is no longer offered
  int Reward() const;
  bool IsReached() const { return value <= stats.Data(); }
  std::string GetDescription() const;  // a sentence: what is to be done

  int id = -1;
  MissionStats stats;
  float value = 0;      // the target
  int secondValue = 0;  // the power-up to kill with; or the vehicle, as its place among the owned ones
  bool done = false;
  int64_t timeFinishedEpochSeconds = -1;

 private:
  int ChoosePowerup() const;
};

// Shared with the match in which it is worked on, where it may outlive its day.
template <>
struct FieldKind<std::shared_ptr<QueuedMission>> {
  static bool Read(const Value& value, std::shared_ptr<QueuedMission>& field, FieldReader& reader);
  static Value Write(const std::shared_ptr<QueuedMission>& field);
};
