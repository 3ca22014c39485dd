// Base classes of the rooms in which matches run. The game manager forwards the events of connection and room to them.
#pragma once

#include <functional>
#include <string>

#include "engine/object/event.h"
#include "engine/object/value.h"
#include "game/match/room_type.h"

class GameManager;
class NetworkPlayer;

class BaseRoom : public Referable {
 public:
  using EnumRoomType = ::RoomType;

  explicit BaseRoom(GameManager& gameManager) : _gameManager(gameManager) {}
  virtual EnumRoomType RoomType() const { return EnumRoomType::None; }
  virtual void OnDestroy() {}  // another room takes its place

  bool InJoiningRoom() const { return _inJoiningRoom; }  // a join has begun and neither succeeded nor failed yet

 protected:
  GameManager& _gameManager;
  bool _inJoiningRoom = false;
};

class GameRoom : public BaseRoom {
 public:
  using BaseRoom::BaseRoom;

  // Called with success and error code, -1 if there is none. Set by the screen that made the request.
  Callback<bool, int> onJoinRoomFinished, onCreateRoomFinished;
  void InvokeJoinRoomFinished(bool success, int errorCode) { onJoinRoomFinished(success, errorCode); }
  void InvokeCreateRoomFinished(bool success, int errorCode) { onCreateRoomFinished(success, errorCode); }

  virtual void OnCreateRoom() = 0;
  virtual void OnCreateRoomFailed(const Value::Array& codeAndMsg) = 0;
  virtual void OnRandomJoinFailed(const Value::Array& codeAndMsg) = 0;
  virtual void OnJoinRoomFailed(const Value::Array& codeAndMsg) = 0;
  virtual void OnJoinedRoom() = 0;
  virtual void OnRoomPropertiesChanged(const Table& propsThatHaveChanged) = 0;
  virtual void OnLeaveRoom() = 0;
  virtual void OnUpdate() = 0;
  virtual void OnPeerConnected(NetworkPlayer& newPlayer) = 0;
  virtual void OnPeerDisconnected(NetworkPlayer& otherPlayer) = 0;
  virtual void OnDisconnectedFromServer() = 0;
  virtual void ResetRoom() = 0;
  virtual std::string RoomName() const { return ""; }

  // Loads the level unless it is the current one already, then calls onFinishLoading.
  void LoadLevel(const std::string& levelName, std::function<void()> onFinishLoading);
  static bool IsLevelLoaded(const std::string& levelName);

 protected:
  // Properties of all matches that only the master may write: who wears the crown, and where crowns and boxes are. A
  // write by another member could empty the arena for good.
  static constexpr const char* MastersKeys[] = {"cr", "cA", "cB", "pA", "pB"};
  static int CodeOf(const Value::Array& codeAndMsg);
  // On the master: a bot takes over the vehicle of a player who has left. If it was already dead, it is destroyed.
  void SwitchLeftPlayerVehicleToAI(const NetworkPlayer& otherPlayer);
};
