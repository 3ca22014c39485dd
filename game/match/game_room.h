// What a match runs in. The game manager hands it whatever happens to connection and room.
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

  // Told by whether it worked and the code of the refusal, -1 where there is none. Set by the screen that asked.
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

  // The level, unless it is the present one already; then onFinishLoading.
  void LoadLevel(const std::string& levelName, std::function<void()> onFinishLoading);
  static bool IsLevelLoaded(const std::string& levelName);

 protected:
  // Of the properties that every match has: who wears the crown, where crowns and boxes stand. One write by anybody
  // else would empty the arena for good.
  static constexpr const char* MastersKeys[] = {"cr", "cA", "cB", "pA", "pB"};
  static int CodeOf(const Value::Array& codeAndMsg);
  // By the master: what the player drove goes on as a bot, or goes when it was already dead.
  void SwitchLeftPlayerVehicleToAI(const NetworkPlayer& otherPlayer);
};
