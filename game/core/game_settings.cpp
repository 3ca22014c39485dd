#include "game/core/game_settings.h"

#include "engine/object/describe.h"
#include "game/core/utils.h"

REGISTER_TYPE(GameSettings)

void GameSettings::Describe(Description& d) {
  d.Settings<GameSettings>();
  FIELDS(d, GameSettings, _giftNotificationTimersInMinutes, _missionNotificationTimersInMinutes);
}

int GameSettings::GetCoinAmount(int score) const { return Utils::GetIndexClamped(_coinDropRatio(), score); }
