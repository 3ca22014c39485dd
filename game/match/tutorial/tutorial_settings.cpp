#include "game/match/tutorial/tutorial_settings.h"

#include "engine/object/describe.h"

REGISTER_TYPE(TutorialSettings)

const EnumMembers& MembersOf(TutorialState) {
  static const EnumMembers members{{"Intro", 0},
                                   {"ControlDemo", 1},
                                   {"Controls", 2},
                                   {"CollectedTrophyFreezing", 3},
                                   {"CollectedTrophy", 4},
                                   {"CollectMoreTrophies", 5},
                                   {"CollectingPowerup", 6},
                                   {"CollectPowerup", 7},
                                   {"CollectedPowerup", 8},
                                   {"PowerupUsed", 9},
                                   {"WarmupGame", 10}};
  return members;
}

void TutorialSettings::Describe(Description& d) {
  using S = TutorialSettings;
  FIELDS(d, S, initialState, _playerScoreIndicator, _enemyScoreIndicator, _shootCannonIndicator, _radar,
         _trainingMissionSpeedMultipler, _trainingMissionBotHealth, _trainingMissionMaxBots, _startSpeedMultipler,
         _tutorialCarName, _enemyDemoCarName, _secondsUntilPlayerCanSteer, _introCameraPanAmount, _introTweenTime,
         _sequenceTimes, _timeToShowPowerUpIndicator, _trophySlowMotionTime, _scoreIndicatorDelay,
         _amountOfTrophiesNeeded);
}

float TutorialSettings::SequenceTime(int index) const {
  return index < std::ssize(_sequenceTimes) ? _sequenceTimes[index] : 1;
}
