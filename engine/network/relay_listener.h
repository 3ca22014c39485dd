// Callbacks about the connection and the room. All come in the relay phase, at the start of a frame, except those that
// an operation of RelayClient is said to make itself.
#pragma once

#include <string>

#include "engine/object/enum.h"
#include "engine/object/value.h"

class NetworkPlayer;

enum class DisconnectCause : int {
  None = 0,
  Timeout = 1,
  ClosedByServer = 2,
  OtherVersion = 3,  // the relay's protocol has another version
  Replaced = 4,      // by a newer connection of the same user
  NoWayToServer = 1023,
  SocketError = 1026,
  ReceiveError = 1039
};
inline const EnumMembers& MembersOf(DisconnectCause) {
  static const EnumMembers members{{"None", 0},           {"Timeout", 1},        {"ClosedByServer", 2},
                                   {"OtherVersion", 3},   {"Replaced", 4},       {"NoWayToServer", 1023},
                                   {"SocketError", 1026}, {"ReceiveError", 1039}};
  return members;
}

// The codes that refusals carry.
enum class RoomError : int16_t {
  ManyNames = 32700,  // too many attempts to guess the names of private rooms from this address
  NameTaken = 32750,
  ServerFull = 32757,
  NoSuchRoom = 32758,  // also: no room fits a random join
  Closed = 32764,
  Full = 32765
};

class RelayListener {
 public:
  virtual ~RelayListener() = default;

  virtual void OnConnectedToMaster() {}  // clock and ping are measured
  virtual void OnFailedToConnectToServer(DisconnectCause) {}
  virtual void OnUpdatedFriendList() {}

  // `codeAndMsg` holds the code as an int16 and a text.
  virtual void OnCreatedRoom() {}  // already in the room, as its master; OnJoinedRoom follows
  virtual void OnJoinedRoom() {}
  virtual void OnCreateRoomFailed(const Value::Array& /*codeAndMsg*/) {}
  virtual void OnJoinRoomFailed(const Value::Array& /*codeAndMsg*/) {}
  virtual void OnRandomJoinFailed(const Value::Array& /*codeAndMsg*/) {}

  // Exactly the keys of one write, changed or not; the writer hears it too.
  virtual void OnRoomPropertiesChanged(const Table& /*changed*/) {}
  virtual void OnPeerConnected(NetworkPlayer&) {}  // its properties may follow later
  virtual void OnMasterClientSwitched(NetworkPlayer& /*master*/) {}
  virtual void OnPeerDisconnected(NetworkPlayer&) {}  // if the master left, OnMasterClientSwitched came before

  // The end of a connection, in this order: the first only if this peer did not ask for it, the last only if it was in
  // a room. RelayClient's state and room have changed before the first of them.
  virtual void OnConnectionFail(DisconnectCause) {}
  virtual void OnDisconnectedFromServer() {}
  virtual void OnLeftRoom() {}  // once for each room, however it was left
};
