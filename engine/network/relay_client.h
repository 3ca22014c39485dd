// The one way to the other players: connection, rooms, and the objects that all peers of a room share. A part of its
// App (app.Part<RelayClient>()). Offline it behaves the same, with this peer alone in the room.
//
// Messages are delivered at the start of a frame; then the states of controlled objects are written. What is sent later
// in the frame leaves at its end. Arguments and tables are copied by the call that gets them.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/network/network_room.h"
#include "engine/network/network_view.h"
#include "engine/network/relay_listener.h"
#include "engine/network/relay_settings.h"

class App;
class RelayLink;
class SceneObject;

class RelayClient final {
 public:
  enum class State { Disconnected, Connecting, Connected, Disconnecting };
  enum class Detail {
    PeerCreated,  // nothing was asked for
    ConnectingToMaster,
    ConnectedToMaster,  // outside a room: only now rooms can be joined and created
    Joining,
    Joined,
    Leaving,
    Disconnecting
  };
  struct Friend {
    std::string userId;
    bool isOnline = false;
    bool isInRoom = false;
    std::string room;
  };

  explicit RelayClient(App& app);
  ~RelayClient();
  RelayClient(const RelayClient&) = delete;

  void AddListener(RelayListener& listener);  // held weakly; called in the order of adding
  void RemoveListener(RelayListener& listener);

  // ---- Connection. All states change at once, also while messages are held.
  State GetState() const;
  Detail GetDetail() const;
  bool IsConnected() const;  // to a relay, or offline
  bool IsReady() const;      // connected, and no room is being entered or left

  // Whether the attempt started: only when disconnected. OnConnectedToMaster or OnFailedToConnectToServer answers
  // within 5 s. Peers of different versions never meet.
  bool Connect(const std::string& version);
  // Sends what waits and closes. An attempt that is still connecting ends without a call.
  void Disconnect();
  // Ends a connection that is open or closing, and makes the calls that are still owed about its end inside this call.
  void EndNow();
  void SendNow();

  // On: ends any connection as EndNow does, then OnConnectedToMaster comes inside this call. Off: leaves the offline
  // room, with OnLeftRoom inside this call.
  void SetOffline(bool on);
  bool Offline() const;

  // While held, no message is delivered; a handler that holds keeps back the very next one. States of objects are
  // dropped meanwhile, and the connection stays alive as long as KeepAlive comes once a second.
  void Hold(bool on);
  void KeepAlive();

  void SetUserId(std::string userId);  // from the next connection on; without one the relay gives one
  const std::string& UserId() const;
  void SetNickName(const std::string& nickName);
  const std::string& NickName() const;

  int Ping() const;            // round trip in ms; 0 offline
  int ResentCommands() const;  // messages that had to be sent again since the start
  // Seconds in steps of 1 ms, equal on all peers within their latency, constant during a frame. In a physics step it
  // reads the moment of that step. Wraps to 0 after 4294967.295.
  double Time() const;

  // Whether the question was sent: only online, ready, outside a room, and with no other question open.
  bool FindFriends(const std::vector<std::string>& userIds);
  const std::vector<Friend>* Friends() const;  // none before the first answer

  CloudRegionCode RegionCode() const;  // the best region of the preferences, else the preferred one of the settings
  void UseChinaServer(bool on);
  RelaySettings& Settings();
  void SetServer(std::string address);  // "host:port" in place of the region's; empty: the region's again

  // ---- Rooms. The first three answer whether the request was sent: only in ConnectedToMaster.
  bool JoinRandom(const Table& expectedProperties, uint8_t mostPlayers = 0);  // 0: a room of any size
  bool Join(const std::string& name);
  bool Create(const std::string& name, const RoomOptions& options = {});
  bool Leave();
  const NetworkRoom* Room() const;  // none outside a room
  // For the master only: true here at once, elsewhere after the relay.
  void SetVisible(bool visible);
  void SetOpen(bool open);
  // Merged key by key, readable here at once. Every member is told of each write, this peer too.
  void SetProperties(const Table& properties);

  // ---- Players, in the order of their numbers.
  NetworkPlayer& LocalPlayer() const;
  const std::vector<NetworkPlayer*>& Players() const;
  std::vector<NetworkPlayer*> Others() const;
  NetworkPlayer* Master() const;
  bool IsMaster() const;
  void SetMaster(const NetworkPlayer& player);  // anybody by the master, oneself by any other member
  void SetMyProperties(const Table& properties);

  // ---- Objects, made from the template whose object has that name. None when this peer may not make one.
  SceneObject* CreateOwned(const std::string& templateName, const Vector3& position, const Quaternion& rotation,
                           const Value::Array& creationData = {});
  SceneObject* CreateForRoom(const std::string& templateName, const Vector3& position, const Quaternion& rotation,
                             const Value::Array& creationData = {});
  void Destroy(SceneObject& object);  // for all; only by the peer that controls it
  void DestroyAll();                  // every created object for all; by the master
  void DestroyAllHere();              // every created object on this peer
  NetworkView* FindView(int id) const;

  // How a connection is made, in place of UDP.
  using Connector = std::function<std::unique_ptr<RelayLink>()>;
  void SetConnector(Connector connector);

 private:
  friend class NetworkView;
  struct Private;
  std::unique_ptr<Private> _;
};
