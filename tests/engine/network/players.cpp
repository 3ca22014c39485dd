#include "tests/engine/network/players.h"

#include <algorithm>

#include "engine/network/network_stream.h"
#include "engine/object/describe.h"
#include "engine/object/record_text.h"
#include "tests/support/content_folder.h"

namespace {

const App::Options& Options() {
  static const ContentFolder content({
      {"crate.json", R"({"components": [{"type": "NetworkView"}, {"type": "Crate"}]})"},
      {"stone.json", "{}"},
      {"hub.json", R"({"components": [{"type": "NetworkView", "id": 1}]})"},
      {"network/relays.json", R"({"type": "RelaySettings", "preferredRegion": "us", "servers": [
          {"region": "eu", "address": "eu:1"}, {"region": "us", "address": "us:1"}]})"},
  });
  static const App::Options options = content.Options();
  return options;
}

}  // namespace

// ---- Crate

void Crate::Describe(Description& d) {
  d.RemoteCall("Open", &Crate::Open).RemoteCall("Push", &Crate::Push).Operation("Burn", &Crate::Burn);
}
REGISTER_TYPE(Crate)

void Crate::OnCreate() { idAtCreation = View().Id(); }

void Crate::OnStep() { stepTimes.push_back(GetApp().Part<RelayClient>().Time()); }

void Crate::OnNetworkInstantiate(const NetworkMessageInfo& info) {
  madeAt = info.sendTime;
  heard.push_back("made by " + info.sender->NickName());
  const Value::Array& data = View().CreationData();
  if (View().IsMine() && data == Value::Array{"greets"}) View().Call("Open", NetworkTargets::All, {"hello"});
}

void Crate::OnNetworkSerialize(NetworkStream& stream, const NetworkMessageInfo& info) {
  if (stream.IsWriting()) {
    stream.Write(state);
  } else {
    state = stream.Read<int>();
    stateTime = info.sendTime;
  }
}

void Crate::Open(const std::string& text, const NetworkMessageInfo& info) {
  heard.push_back(info.sender->NickName() + ": " + text);
}

// ---- Player

Player::Player(std::string playerName, App& playerApp)
    : name(std::move(playerName)), app(playerApp), client(app.Part<RelayClient>()) {
  client.AddListener(*this);
  client.SetNickName(name);
}

void Player::Hear(const std::string& what) {
  heard.push_back(what);
  if (react) react(what);
}

void Player::HearRefusal(const char* what, const Value::Array& codeAndMsg) {
  Hear(std::string(what) + " " + std::to_string(codeAndMsg.at(0).As<int16_t>()));
}

void Player::OnRoomPropertiesChanged(const Table& changed) { Hear(ToText(changed)); }

bool Player::HasHeard(const std::string& what) const {
  return std::find(heard.begin(), heard.end(), what) != heard.end();
}

Crate* Player::FindCrate(int id) const {
  NetworkView* view = client.FindView(id);
  return view ? view->GetObject().Find<Crate>() : nullptr;
}

// ---- Players

std::string NameOfWay(const testing::TestParamInfo<Way>& info) {
  return info.param == Way::InProcess ? "InProcess" : "Udp";
}

Players::Players(Way way, double clockStart, RelayRooms::RequestHandler requestHandler)
    : _peers({.clockStart = clockStart, .overUdp = way == Way::Udp, .requestHandler = std::move(requestHandler)}) {}

Player& Players::Add(const std::string& name) {
  return *_players.emplace_back(std::make_unique<Player>(name, _peers.Add(Options())));
}

void Players::Remove(Player& player) {
  _peers.Remove(player.app);
  std::erase_if(_players, [&](auto& one) { return one.get() == &player; });
}

// One frame to send, one for the relay, one to receive.
void Players::Settle() {
  for (int i = 0; i < 3; ++i) Step();
}

Player& Players::AddConnected(const std::string& name) {
  Player& player = Add(name);
  EXPECT_TRUE(player.client.Connect("v1"));
  EXPECT_TRUE(Until([&] { return player.HasHeard("connected"); })) << name;
  return player;
}

Player& Players::AddTo(const std::string& room, const std::string& name) {
  const bool isFirst = std::none_of(_players.begin(), _players.end(),
                                    [&](auto& one) { return one->client.Room() && one->client.Room()->name == room; });
  Player& player = AddConnected(name);
  EXPECT_TRUE(isFirst ? player.client.Create(room) : player.client.Join(room));
  EXPECT_TRUE(Until([&] { return player.client.Room() != nullptr; })) << name;
  player.heard.clear();
  return player;
}
