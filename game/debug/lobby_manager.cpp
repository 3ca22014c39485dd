#include "game/debug/lobby_manager.h"

#include <algorithm>

#include "engine/device/letters.h"
#include "engine/network/relay_client.h"
#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "game/profile/services/server_answer.h"
#include "game/ui_framework/context_members.h"

REGISTER_TYPE(LobbyManager)
BINDABLE(LobbyManager, UIBinding, TextServerID, OnServerIDEdited, OnReconnectPressed, Regions, VisibleWaiting,
         VisibleLoading, TextRegionStats, Rooms)
using LobbyRegion = LobbyManager::Region;
BINDABLE(LobbyRegion, UIContext, TextName, OnPressed, VisibleSelected)
using LobbyRoom = LobbyManager::Room;
BINDABLE(LobbyRoom, UIContext, TextName, TextLevel, TextPlayers, TextVisible, TextOpen, TextHead)

namespace {

// The name of a room is "time-level.version", or "pm-" and a code, which the relay does not send.
struct ListedRoom {
  std::string name, head, tail, level;
  int players = 0, mostPlayers = 0;
  bool isVisible = false, isOpen = false;
};

ListedRoom ReadRoom(const Value& value) {
  const auto row = value.As<Value::Array>();
  const auto id = row.at(0).As<std::string>();
  const auto properties = row.at(5).As<Table>();
  const Value* map = properties.Find("map");
  const size_t dash = id.find('-');
  const std::string head = id.substr(0, dash), rest = dash == id.npos ? "" : id.substr(dash + 1);
  const std::string& tail = rest.empty() ? head : rest;
  return {.name = map && map->Is<std::string>() ? map->As<std::string>() : id,
          .head = head,
          .tail = tail,
          .level = tail.substr(0, tail.find('.')),
          .players = row.at(1).As<int>(),
          .mostPlayers = row.at(2).As<int>(),
          .isVisible = row.at(3).As<bool>(),
          .isOpen = row.at(4).As<bool>()};
}

std::string Describe(const std::vector<ListedRoom>& rooms) {
  std::vector<std::pair<std::string, int>> levels;
  int players = 0;
  for (const ListedRoom& room : rooms) {
    players += room.players;
    const auto found = std::ranges::find(levels, room.level, [](auto& level) { return level.first; });
    if (found == levels.end()) {
      levels.emplace_back(room.level, 1);
    } else {
      ++found->second;
    }
  }
  std::ranges::stable_sort(levels, std::greater(), [](auto& level) { return level.second; });
  std::string text = "Active Rooms\n";
  for (auto& [level, count] : levels) text += level + "   " + std::to_string(count) + " rooms\n";
  return text + "\nRooms " + std::to_string(rooms.size()) + "\nPlayers " + std::to_string(players);
}

std::string TextOf(bool flag) { return flag ? "True" : "False"; }

}  // namespace

void LobbyManager::Describe(Description& d) { FIELDS(d, LobbyManager, serverID, _currentRegion); }

void LobbyManager::OnStart() {
  _givenServer = GetApp().Part<RelayClient>().ChosenServer();
  TextServerID = serverID;
  VisibleLoading = true;
  for (const CloudRegionCode region : AllOf<CloudRegionCode>()) {
    if (region != CloudRegionCode::none) Regions.Add(std::make_shared<Region>(*this, region));
  }
  ShowRegion();
  Start(Watch());
}

// ---- The connection

Routine LobbyManager::Watch() {
  RelayClient& relay = GetApp().Part<RelayClient>();
  for (;;) {
    if (relay.GetState() == RelayClient::State::Disconnected) Connect();
    VisibleWaiting = !relay.IsReady();
    if (relay.IsReady()) relay.Ask("rooms", {}, {this, &LobbyManager::ShowRooms});
    co_await Seconds(1);
  }
}

void LobbyManager::Connect() {
  RelayClient& relay = GetApp().Part<RelayClient>();
  relay.SetServer(_givenServer.empty() ? relay.Settings().AddressOf(_currentRegion) : _givenServer);
  relay.Connect("v" + serverID);
}

void LobbyManager::OnServerIDEdited(std::string id) { serverID = std::move(id); }

// Watch connects again.
void LobbyManager::OnReconnectPressed() { GetApp().Part<RelayClient>().Disconnect(); }

void LobbyManager::Choose(CloudRegionCode region) {
  if (region == _currentRegion) return;
  _currentRegion = region;
  ShowRegion();
  OnReconnectPressed();
}

void LobbyManager::ShowRegion() {
  for (auto& region : Regions) region->VisibleSelected = region->code == _currentRegion;
}

// ---- The rooms

void LobbyManager::ShowRooms(const Value& answer) {
  auto rooms = ReadAnswer(answer, [](const Value& rows) {
    std::vector<ListedRoom> read;
    for (const Value& row : rows.As<Value::Array>()) read.push_back(ReadRoom(row));
    return read;
  });
  if (!rooms) return;
  std::ranges::stable_sort(*rooms, {}, [](const ListedRoom& room) { return UpperCase(room.tail); });
  VisibleLoading = false;
  TextRegionStats = ::Describe(*rooms);
  while (Rooms.Count() > std::ssize(*rooms)) Rooms.RemoveAt(Rooms.Count() - 1);
  while (Rooms.Count() < std::ssize(*rooms)) Rooms.Add(std::make_shared<Room>());
  for (int i = 0; i < Rooms.Count(); ++i) {
    const ListedRoom& room = (*rooms)[i];
    Rooms[i].TextName = room.name;
    Rooms[i].TextLevel = room.level;
    Rooms[i].TextPlayers = std::to_string(room.players) + "/" + std::to_string(room.mostPlayers);
    Rooms[i].TextVisible = TextOf(room.isVisible);
    Rooms[i].TextOpen = TextOf(room.isOpen);
    Rooms[i].TextHead = room.head;
  }
}
