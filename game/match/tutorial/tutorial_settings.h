// Settings of the tutorial: the library "Libraries/tutorial-settings". Times are in seconds, distances in metres.
#pragma once

#include <string>
#include <vector>

#include "engine/content/template.h"
#include "engine/object/enum.h"
#include "game/core/script_library.h"

class Description;

// The current lesson.
enum class TutorialState {
  Intro = 0,
  ControlDemo = 1,  // to steer: the car waits for it
  Controls = 2,     // to take a crown
  CollectedTrophyFreezing = 3,
  CollectedTrophy = 4,
  CollectMoreTrophies = 5,
  CollectingPowerup = 6,
  CollectPowerup = 7,  // to fire it
  CollectedPowerup = 8,
  PowerupUsed = 9,  // watches an enemy
  WarmupGame = 10   // free play
};
const EnumMembers& MembersOf(TutorialState);

class TutorialSettings : public ScriptLibrary<TutorialSettings> {
 public:
  static constexpr const char* LibraryName = "Libraries/tutorial-settings";
  static void Describe(Description& d);

  // Arrows that point something out to the player. Each has an ObjectTracker.
  const Template& PlayerScoreIndicator() const { return *_playerScoreIndicator; }
  const Template& EnemyScoreIndicator() const { return *_enemyScoreIndicator; }
  const Template& ShootCannonIndicator() const { return *_shootCannonIndicator; }
  const Template& Radar() const { return *_radar; }

  // For the enemies. Speeds are fractions of the normal ones.
  float TrainingMissionSpeedMultipler() const { return _trainingMissionSpeedMultipler; }
  int TrainingMissionBotHealth() const { return _trainingMissionBotHealth; }
  int TrainingMissionMaxBots() const { return _trainingMissionMaxBots; }

  float StartSpeedMultipler() const { return _startSpeedMultipler; }  // until the player steers
  const std::string& TutorialCarName() const { return _tutorialCarName; }
  const std::string& EnemyDemoCarName() const { return _enemyDemoCarName; }
  float SecondsUntilPlayerCanSteer() const { return _secondsUntilPlayerCanSteer; }
  float IntroCameraPanAmount() const { return _introCameraPanAmount; }  // along both axes
  float IntroTweenTime() const { return _introTweenTime; }
  float SequenceTime(int index) const;  // the pauses while an enemy is shown
  float TimeToShowPowerUpIndicator() const { return _timeToShowPowerUpIndicator; }
  float TrophySlowMotionTime() const { return _trophySlowMotionTime; }
  float ScoreIndicatorDelay() const { return _scoreIndicatorDelay; }
  int AmountOfTrophiesNeeded() const { return _amountOfTrophiesNeeded; }

  TutorialState initialState = TutorialState::Intro;

 private:
  Ref<Template> _playerScoreIndicator, _enemyScoreIndicator, _shootCannonIndicator, _radar;
  float _trainingMissionSpeedMultipler = 0.5f;
  int _trainingMissionBotHealth = 60;
  int _trainingMissionMaxBots = 5;
  float _startSpeedMultipler = 0.1f;
  std::string _tutorialCarName = "Chuck";
  std::string _enemyDemoCarName = "Drift vehicle";
  float _secondsUntilPlayerCanSteer = 4;
  float _introCameraPanAmount = 30;
  float _introTweenTime = 2;
  std::vector<float> _sequenceTimes{2, 1, 4, 1, 1, 1};
  float _timeToShowPowerUpIndicator = 5;
  float _trophySlowMotionTime = 3;
  float _scoreIndicatorDelay = 1;
  int _amountOfTrophiesNeeded = 4;
};
