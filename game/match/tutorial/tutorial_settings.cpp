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
  d.Field("initialState", &S::initialState)
      .Field("_playerScoreIndicator", &S::_playerScoreIndicator)
      .Field("_enemyScoreIndicator", &S::_enemyScoreIndicator)
      .Field("_shootCannonIndicator", &S::_shootCannonIndicator)
      .Field("_radar", &S::_radar)
      .Field("_trainingMissionSpeedMultipler", &S::_trainingMissionSpeedMultipler)
      .Field("_trainingMissionBotHealth", &S::_trainingMissionBotHealth)
      .Field("_trainingMissionMaxBots", &S::_trainingMissionMaxBots)
      .Field("_startSpeedMultipler", &S::_startSpeedMultipler)
      .Field("_tutorialCarName", &S::_tutorialCarName)
      .Field("_enemyDemoCarName", &S::_enemyDemoCarName)
      .Field("_secondsUntilPlayerCanSteer", &S::_secondsUntilPlayerCanSteer)
      .Field("_introCameraPanAmount", &S::_introCameraPanAmount)
      .Field("_introTweenTime", &S::_introTweenTime)
      .Field("_sequenceTimes", &S::_sequenceTimes)
      .Field("_timeToShowPowerUpIndicator", &S::_timeToShowPowerUpIndicator)
      .Field("_trophySlowMotionTime", &S::_trophySlowMotionTime)
      .Field("_scoreIndicatorDelay", &S::_scoreIndicatorDelay)
      .Field("_amountOfTrophiesNeeded", &S::_amountOfTrophiesNeeded);
}

float TutorialSettings::SequenceTime(int index) const {
  return index < std::ssize(_sequenceTimes) ? _sequenceTimes[index] : 1;
}
