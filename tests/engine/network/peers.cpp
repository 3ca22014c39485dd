#include "tests/engine/network/peers.h"

#include <algorithm>

#include "engine/network/network_stream.h"
#include "engine/object/describe.h"
#include "engine/object/record_text.h"
#include "tests/engine/content/content_folder.h"

namespace {

constexpr double FrameLength = 1.0 / 60;

const App::Options& Options() {
  static const ContentFolder content({
      {"crate.json", R"({"components": [{"type": "NetworkView"}, {"type": "Crate"}]})"},
      {"stone.json", "{}"},
      {"network/relays.json", R"({"type": "RelaySettings", "preferredRegion": "us", "servers": [
          {"region": "eu", "address": "eu:1"}, {"region": "us", "address": "us:1"}]})"},
  });
  static const App::Options options = content.Options();
  return options;
}

}  // namespace

// ---- Crate

void Crate::Describe(Description& d) { d.RemoteCall("Open", &Crate::Open); }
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

Player::Player(std::string playerName) : name(std::move(playerName)), app(Options()), client(app.Part<RelayClient>()) {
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

Players::Players(Way way, double clockStart) : _last(std::chrono::steady_clock::now()) {
  if (way == Way::InProcess) {
    _relay = std::make_unique<TestRelay>(clockStart);
  } else {
    _server = std::make_unique<RelayServer>(RelayServer::Options{.mostPlayers = 100, .clockStart = clockStart});
  }
}

Player& Players::Add(const std::string& name) {
  Player& player = *_players.emplace_back(std::make_unique<Player>(name));
  if (_relay) _relay->Attach(player.app);
  if (_server) player.client.SetServer("127.0.0.1:" + std::to_string(_server->Port()));
  return player;
}

void Players::Remove(Player& player) {
  std::erase_if(_players, [&](auto& one) { return one.get() == &player; });
}

// Over UDP the real time passes, for ENet knows no other.
void Players::Step() {
  double seconds = FrameLength;
  if (_server) {
    const auto now = std::chrono::steady_clock::now();
    seconds = std::chrono::duration<double>(now - std::exchange(_last, now)).count();
    _server->Serve();
  } else {
    _relay->Advance(seconds);
  }
  _now += seconds;
  for (auto& player : _players) player->app.Step(seconds);
}

bool Players::Until(const std::function<bool()>& condition, double seconds) {
  for (const double end = _now + seconds; _now < end;) {
    if (condition()) return true;
    Step();
  }
  return condition();
}

void Players::Pass(double seconds) {
  Until([] { return false; }, seconds);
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
