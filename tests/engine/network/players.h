// Players that record all callbacks of their clients, for the tests of this folder.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/network/relay_client.h"
#include "engine/object/scene_object.h"
#include "tests/support/peers.h"

// The component of the template "crate". It records the calls that reach it.
class Crate : public Component, public NetworkSerialized, public NetworkInstantiated {
 public:
  static void Describe(Description& d);
  void OnCreate() override;
  void OnStep() override;
  void OnNetworkInstantiate(const NetworkMessageInfo& info) override;
  void OnNetworkSerialize(NetworkStream& stream, const NetworkMessageInfo& info) override;
  void Open(const std::string& text, const NetworkMessageInfo& info);
  void Push(float force, uint8_t times) { heard.push_back(std::to_string(force * times)); }
  void Burn() {}  // not a RemoteCall
  NetworkView& View() const { return *GetObject().Find<NetworkView>(); }

  std::vector<std::string> heard;
  int idAtCreation = 0;
  double madeAt = 0;
  int state = 0;
  double stateTime = 0;
  std::vector<double> stepTimes;  // on the network clock
};

struct Player final : Referable, RelayListener {
  Player(std::string name, App& app);

  void OnConnectedToMaster() override { Hear("connected"); }
  void OnFailedToConnectToServer(DisconnectCause cause) override { Hear("no connection: " + NameOf(cause)); }
  void OnUpdatedFriendList() override { Hear("friends"); }
  void OnCreatedRoom() override { Hear("created"); }
  void OnJoinedRoom() override { Hear("joined"); }
  void OnCreateRoomFailed(const Value::Array& codeAndMsg) override { HearRefusal("create", codeAndMsg); }
  void OnJoinRoomFailed(const Value::Array& codeAndMsg) override { HearRefusal("join", codeAndMsg); }
  void OnRandomJoinFailed(const Value::Array& codeAndMsg) override { HearRefusal("random", codeAndMsg); }
  void OnRoomPropertiesChanged(const Table& changed) override;
  void OnPeerConnected(NetworkPlayer& player) override { Hear(player.NickName() + " came"); }
  void OnMasterClientSwitched(NetworkPlayer& player) override { Hear("master " + player.NickName()); }
  void OnPeerDisconnected(NetworkPlayer& player) override { Hear(player.NickName() + " left"); }
  void OnConnectionFail(DisconnectCause cause) override { Hear("lost: " + NameOf(cause)); }
  void OnDisconnectedFromServer() override { Hear("disconnected"); }
  void OnLeftRoom() override { Hear("left"); }

  void Hear(const std::string& what);
  void HearRefusal(const char* what, const Value::Array& codeAndMsg);
  bool HasHeard(const std::string& what) const;

  Crate* FindCrate(int id) const;

  std::string name;
  App& app;
  RelayClient& client;
  std::vector<std::string> heard;
  std::function<void(const std::string&)> react;  // inside the callback
};

enum class Way { InProcess, Udp };
std::string NameOfWay(const testing::TestParamInfo<Way>& info);

class Players {
 public:
  explicit Players(Way way, double clockStart = Peers::AnyClockStart(),
                   RelayRooms::RequestHandler requestHandler = nullptr);

  Player& Add(const std::string& name);
  void Remove(Player& player);
  void Step(double seconds = Peers::FrameLength) { _peers.Step(seconds); }
  bool Until(const std::function<bool()>& condition, double seconds = 3) { return _peers.Until(condition, seconds); }
  void Pass(double seconds) { _peers.Pass(seconds); }
  void Settle();  // lets what was just sent arrive

  Player& AddConnected(const std::string& name);
  Player& AddTo(const std::string& room, const std::string& name);  // creates the room if it does not exist

  TestRelay::Link& LineOf(const Player& player) { return _peers.LineOf(player.app); }
  const std::vector<std::unique_ptr<Player>>& All() const { return _players; }

 private:
  Peers _peers;
  std::vector<std::unique_ptr<Player>> _players;
};
