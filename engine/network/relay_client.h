// Network client: the connection to the relay, rooms, and the objects that all peers of a room share. A part of its App
// (app.Part<RelayClient>()). Offline it behaves the same, with this peer alone in the room.
//
// Messages are delivered at the start of a frame; then the states of controlled objects are written. Messages from
// later in the frame are sent at its end. Arguments and tables are copied.
#pragma once

#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "engine/network/bytes.h"
#include "engine/network/network_clock.h"
#include "engine/network/network_room.h"
#include "engine/network/network_view.h"
#include "engine/network/pending_writes.h"
#include "engine/network/relay_listener.h"
#include "engine/network/relay_protocol.h"
#include "engine/network/relay_settings.h"
#include "engine/network/secure_channel.h"
#include "engine/object/event.h"

class App;
class OfflineRelay;
class RelayLink;
class SceneObject;

class RelayClient final {
 public:
  enum class State { Disconnected, Connecting, Connected, Disconnecting };
  enum class Detail {
    PeerCreated,  // not connected
    ConnectingToMaster,
    ConnectedToMaster,  // outside a room; only in this state can rooms be joined and created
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
  State GetState();
  Detail GetDetail();
  bool IsConnected();  // to a relay, or offline
  bool IsOnline() { return IsConnected() && !Offline(); }
  bool IsReady();  // connected, and no room is being entered or left

  // Returns whether the attempt started: only when disconnected. OnConnectedToMaster or OnFailedToConnectToServer
  // follows within 5 s. Peers of different versions never meet.
  bool Connect(const std::string& version);
  // Sends pending messages, then closes. An attempt that is still connecting ends without a callback.
  void Disconnect();
  // Ends an open or closing connection at once. The pending callbacks about its end run inside this call.
  void EndNow();
  void SendNow();

  // On: ends any connection as EndNow does, then OnConnectedToMaster comes inside this call. Off: leaves the offline
  // room, with OnLeftRoom inside this call.
  void SetOffline(bool on);
  bool Offline() const;

  // While held, no message is delivered, for example while a level loads. This works inside a callback too, before the
  // next message. States of objects are dropped meanwhile. The connection stays alive as long as there are frames.
  void Hold(bool on);
  // Keeps the connection alive while the App is paused; call it in place of frames. The connection then lasts for some
  // minutes, unless this peer owns an object. All messages wait.
  void KeepAlive();

  void SetUserId(std::string userId);  // from the next connection on; if empty, the relay chooses one
  const std::string& UserId() const;
  void SetNickName(const std::string& nickName);
  const std::string& NickName() const;

  int Ping() const;            // round trip in ms; 0 offline
  double Silence() const;      // seconds since anything came from the relay: 0.5 at most on a good line; 0 offline
  int ResentCommands() const;  // retransmissions since the start
  // The network clock: seconds in steps of 1 ms, equal on all peers within their latency, constant during a frame. In a
  // physics step it is the time of that step. Wraps to 0 after 4294967.295.
  double Time() const;

  // Returns whether the request was sent: only online, ready, outside a room, and with no other one open.
  bool FindFriends(const std::vector<std::string>& userIds);
  const std::vector<Friend>* Friends() const;  // null before the first answer

  // Asks the server's request handler (see RelayRooms::RequestHandler). The answer never comes inside this call. It is
  // an empty value if there is none: offline, if the connection ends first, or if the server refuses.
  void Ask(const std::string& subject, const Value& question, Callback<const Value&> answer);

  CloudRegionCode RegionCode();  // the best region of the preferences, else the preferred one of the settings
  void ChooseRegion(CloudRegionCode region);  // saved on the device; from the next connection on
  // Measures the ping to a region's relay, in ms; -1 if it does not answer. Uses a connection of its own.
  void MeasureRegion(CloudRegionCode region, Callback<int> answer);
  void UseChinaServer(bool on);
  RelaySettings& Settings();
  void SetServer(std::string address);  // "host[:port]" in place of the region's; empty: the region's again
  const std::string& ChosenServer() const { return _server; }

  // ---- Rooms. The first three return whether the request was sent: only in ConnectedToMaster.
  bool JoinRandom(const Table& expectedProperties, uint8_t mostPlayers = 0);  // 0: a room of any size
  bool Join(const std::string& name);
  // After a random join that found no room, this may lead into one that another player has created since: then
  // OnJoinedRoom comes without OnCreatedRoom.
  bool Create(const std::string& name, const RoomOptions& options = {});
  bool Leave();
  const NetworkRoom* Room() const;  // null outside a room
  // Only for the master client. Applies here at once, elsewhere through the relay.
  void SetVisible(bool visible);
  void SetOpen(bool open);
  // Merges these into the room's properties. They can be read here at once. Every member gets a callback for each
  // write, also this peer. Returns false and logs an error if the room cannot hold so much.
  bool SetProperties(const Table& properties);
  // Compare-and-swap: the relay ignores the write unless each expected key still has its value. So it can be read only
  // after the callback. Offline, a missing key matches any value: it may exist in the room where the match began
  // online.
  bool SetProperties(const Table& properties, const Table& expected);

  // ---- Players, in the order of their numbers.
  NetworkPlayer& LocalPlayer() const;
  const std::vector<NetworkPlayer*>& Players() const;
  std::vector<NetworkPlayer*> Others() const;
  NetworkPlayer* Master() const;
  bool IsMaster() const;  // never outside a room
  // Changes the master client. The master can choose any member. Another member can only choose itself, and succeeds
  // only if the master, or an object that it owns, has been silent for 2 s.
  void SetMaster(const NetworkPlayer& player);
  bool SetMyProperties(const Table& properties);  // returns false and logs an error if it is too much

  // ---- Objects, created from the template of that name. Null if this peer may not create one.
  SceneObject* CreateOwned(const std::string& templateName, const Vector3& position, const Quaternion& rotation,
                           const Value::Array& creationData = {});
  SceneObject* CreateForRoom(const std::string& templateName, const Vector3& position, const Quaternion& rotation,
                             const Value::Array& creationData = {});
  void Destroy(SceneObject& object);  // on all peers; only by the peer that controls it
  void DestroyAll();                  // every created object on all peers; only by the master client
  void DestroyAllHere();              // every created object on this peer
  NetworkView* FindView(int id) const;

  // Adds this many seconds of latency to each direction. No effect offline.
  void SimulateLatency(double seconds);

  // Creates connections in place of UDP.
  using Connector = std::function<std::unique_ptr<RelayLink>()>;
  void SetConnector(Connector connector);

 private:
  friend class NetworkView;
  // Callbacks about a connection's beginning and end that have not run yet.
  struct PendingCalls {
    std::optional<DisconnectCause> connectionFail;
    bool disconnected = false, leftRoom = false;
    std::optional<DisconnectCause> failedToConnect;
    bool connected = false;
  };

  // Frame and connection: relay_client.cpp.
  void BeginFrame();
  void Serve();
  void Accept(Bytes message, double unserved);  // `unserved`: seconds since the last poll
  void AskKey();
  void Greet(const Bytes& answer);
  void KeepProof();
  void CompleteConnection();
  void WatchTimes();
  void AskTime();
  void ServeMeasurements();
  void LoseLink(DisconnectCause cause);
  void End(std::optional<DisconnectCause> cause);
  void DropLink();
  void MakePendingCalls(bool evenHeld);
  void Deliver();
  void Handle(std::span<const uint8_t> bytes);
  void HandleInRoom(std::span<const uint8_t> bytes);
  bool Send(const ByteWriter& message, bool reliable = true);  // returns false and logs an error if it is too long
  bool Write(const std::function<void()>& write);              // the same if a value cannot be sent
  void Tell(const std::function<void(RelayListener&)>& call);  // calls all listeners
  uint32_t Milliseconds() const;
  std::string Address();
  std::unique_ptr<RelayLink> MakeLink(const std::string& address) const;

  // Rooms and players: relay_client_room.cpp.
  bool AskForRoom(const ByteWriter& message, ToRelay request);
  void OnRefused(ByteReader& message);
  void OnRoom(ByteReader& message);
  void OnJoined(ByteReader& message);
  void OnLeft();
  void OnPlayerJoined(ByteReader& message);
  void OnPlayerLeft(ByteReader& message);
  void OnNickName(ByteReader& message);
  void OnFlags(ByteReader& message);
  void OnProperties(ByteReader& message);
  void OnPlayerProperties(ByteReader& message);
  void OnMaster(ByteReader& message);
  void OnFriends(ByteReader& message);
  void OnAnswer(ByteReader& message);
  void SendFlags();
  // Returns whether the changed properties stay within their limit; logs an error if not.
  bool HaveSpace(Table properties, const Table& changes, size_t most);
  bool LoseRoom();  // returns whether there was one
  NetworkPlayer& ReadPlayer(ByteReader& message);
  NetworkPlayer& PlayerOf(int number);  // an unknown player left long ago

  // Objects: relay_client_objects.cpp.
  struct NewObject {
    int id = 0;
    NetworkPlayer* owner = nullptr;  // null: the room
    NetworkPlayer* maker = nullptr;
    uint32_t time = 0;
    std::string templateName;
    Vector3 position;
    Quaternion rotation;
    Value::Array creationData;
  };
  void OnNewObject(ByteReader& message);
  void OnDestroyObjects(ByteReader& message);
  void OnOwner(ByteReader& message);
  void OnCall(ByteReader& message);
  void OnState(ByteReader& message);
  SceneObject* Create(bool forRoom, const std::string& templateName, const Vector3& position,
                      const Quaternion& rotation, const Value::Array& creationData);
  SceneObject* Build(const NewObject& object, const std::function<bool(const NetworkView&)>& announce);
  int NewId();
  void Register(NetworkView& view);
  void Unregister(const NetworkView& view);
  void DestroyHere(NetworkView& view);
  const NetworkPlayer* Controller(const NetworkView& view) const;
  void Call(NetworkView& view, const std::string& name, CallTarget target, int player, bool here,
            const Value::Array& arguments);
  void WriteStates();

  App& _app;
  std::vector<Ref<RelayListener>> _listeners;

  State _state = State::Disconnected;
  Detail _detail = Detail::PeerCreated;
  PendingCalls _pendingCalls;
  Connector _connector;
  double _latency = 0;  // simulated
  std::unique_ptr<RelayLink> _link;
  std::unique_ptr<OfflineRelay> _offline;
  std::deque<Bytes> _inbox;
  bool _held = false;
  bool _greeted = false, _welcomed = false;
  double _since = 0;       // when connecting or closing began; as the next ones, on the link's clock
  double _lastServed = 0;  // when the link was last polled
  double _lastHeard = 0;   // when the last message came
  double _lastAsked = 0;   // for the relay's time
  int _resent = 0;         // on earlier links

  NetworkClock _clock;
  double _lastFrame = 0;                         // real time of this frame's beginning
  double _unscaledBefore = 0, _unscaledNow = 0;  // of the last frame and of this one

  struct Measurement {
    std::unique_ptr<RelayLink> link;
    double since = 0, lastServed = 0;  // on the link's clock
    Callback<int> answer;
  };
  std::vector<Measurement> _measurements;

  // Counters that show whether a callback has changed the connection or the room.
  int _connection = 0, _session = 0;

  std::string _version, _userId;
  std::string _address;
  std::optional<ChannelKey> _privateKey;  // of this connection; empty until the key exchange begins
  std::optional<SecureChannel> _channel;
  std::string _proofKey;  // in the preferences; contains the relay's public key, so each relay has its own proof
  std::string _proof;     // secret that proves the player's identity
  std::string _server;
  bool _china = false;
  Ref<RelaySettings> _settings;
  RelaySettings _noSettings;  // for content without any

  std::unique_ptr<NetworkRoom> _room, _entering;
  PendingWrites _pendingWrites;
  std::vector<std::unique_ptr<NetworkPlayer>> _everybody;  // of this room, including those who left; not this player
  std::unique_ptr<NetworkPlayer> _local;
  std::vector<NetworkPlayer*> _players;
  NetworkPlayer* _master = nullptr;
  ToRelay _request = ToRelay::Join;
  bool _leftEarlier = false;        // whether a closing connection was in a room
  std::vector<std::string> _asked;  // friends
  std::optional<std::vector<Friend>> _friends;
  std::map<uint32_t, Callback<const Value&>> _questions;
  uint32_t _lastQuestion = 0;

  std::map<int, Ref<NetworkView>> _views;
  int _lastId = 0;  // 1 to 999
  double _nextStates = 0;
};
