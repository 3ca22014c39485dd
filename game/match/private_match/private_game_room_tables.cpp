#include "game/match/private_match/private_game_room_tables.h"

#include <algorithm>

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "game/core/relay.h"
#include "game/core/string_extensions.h"

void SlotConfig::Describe(Description& d) {
  d.Field("networkUserID", &SlotConfig::networkUserID)
      .Field("deviceID", &SlotConfig::deviceID)
      .Field("taken", &SlotConfig::taken)
      .Field("selectedVehicle", &SlotConfig::selectedVehicle)
      .Field("nickName", &SlotConfig::nickName)
      .Field("ready", &SlotConfig::ready)
      .Field("mapLoaded", &SlotConfig::mapLoaded)
      .Field("inPlaying", &SlotConfig::inPlaying)
      .Field("skinID", &SlotConfig::skinID);
}

void SlotGameData::Describe(Description& d) {
  d.Field("kills", &SlotGameData::kills).Field("deaths", &SlotGameData::deaths).Field("score", &SlotGameData::score);
}

void PlayerChat::Describe(Description& d) {
  d.Field("nickName", &PlayerChat::nickName)
      .Field("chatMessage", &PlayerChat::chatMessage)
      .Field("userID", &PlayerChat::userID)
      .Field("generalBroadcast", &PlayerChat::generalBroadcast);
}

void GameEvent::Describe(Description& d) {
  d.Field("tp", &GameEvent::tp)
      .Field("rt", &GameEvent::rt)
      .Field("et", &GameEvent::et)
      .Field("param", &GameEvent::param);
}

void SlotConfigContainer::Describe(Description& d) { d.Field("slotConfigs", &SlotConfigContainer::slotConfigs); }
void SlotGameDataContainer::Describe(Description& d) {
  d.Field("slotGameDatas", &SlotGameDataContainer::slotGameDatas);
}
void ChatHistory::Describe(Description& d) { d.Field("playerChats", &ChatHistory::playerChats); }
void GameEvents::Describe(Description& d) { d.Field("gameEvents", &GameEvents::gameEvents); }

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
