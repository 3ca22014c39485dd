#include "game/match/private_match/private_game_room_tables.h"

#include <algorithm>

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "game/core/relay.h"
#include "game/core/string_extensions.h"

void SlotConfig::Describe(Description& d) {
  FIELDS(d, SlotConfig, networkUserID, deviceID, taken, selectedVehicle, nickName, ready, mapLoaded, inPlaying, skinID);
}

void SlotGameData::Describe(Description& d) { FIELDS(d, SlotGameData, kills, deaths, score); }

void PlayerChat::Describe(Description& d) { FIELDS(d, PlayerChat, nickName, chatMessage, userID, generalBroadcast); }

void GameEvent::Describe(Description& d) { FIELDS(d, GameEvent, tp, rt, et, param); }

void SlotConfigContainer::Describe(Description& d) { FIELDS(d, SlotConfigContainer, slotConfigs); }
void SlotGameDataContainer::Describe(Description& d) { FIELDS(d, SlotGameDataContainer, slotGameDatas); }
void ChatHistory::Describe(Description& d) { FIELDS(d, ChatHistory, playerChats); }
void GameEvents::Describe(Description& d) { FIELDS(d, GameEvents, gameEvents); }

bool PlayerChat::IsCurrentUser() const { return FastCompare(userID, Client().LocalPlayer().UserId()); }

// ---- Whose seat it is.

bool SlotConfig::IsTakenByPlayer(const NetworkPlayer& player) const {
  return IsTakenByAnyPlayer() && FastCompare(networkUserID, player.UserId());
}

bool SlotConfig::IsLocalControl() const {
  return IsTakenByPlayer(Client().LocalPlayer()) || (IsTakenByAI() && Client().IsMaster());
}

bool SlotConfig::IsHost() const { return Client().Room() && IsTakenByPlayer(*Client().Master()); }

const NetworkPlayer* SlotConfig::GetPlayer() const {
  const auto& players = Client().Players();
  const auto found = std::find_if(players.begin(), players.end(), [this](auto* one) { return IsTakenByPlayer(*one); });
  return found == players.end() ? nullptr : *found;
}

std::string SlotConfig::NickName() const {
  const NetworkPlayer* player = GetPlayer();
  return player ? player->NickName() : nickName;
}

void SlotConfig::TakenByPlayer(const std::string& userID, uint8_t skin, const std::string& vehicle,
                               const std::string& name) {
  TakenByAI(skin, vehicle, name);
  networkUserID = userID;
  inPlaying = false;
}

void SlotConfig::TakenByAI(uint8_t skin, const std::string& vehicle, const std::string& name) {
  taken = true;
  networkUserID.clear();
  skinID = skin;
  selectedVehicle = vehicle;
  nickName = name;
}

void SlotConfig::Reset() {
  const int place = index;
  *this = {};
  index = place;
}
