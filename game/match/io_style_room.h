// The open room: random players come and go, and bots fill the free places. Matchmaking uses the room's properties: the
// level with the version, and whether its players are new to the game.
#pragma once

#include "engine/time/routine.h"
#include "game/match/game_room.h"

class IOStyleRoom final : public GameRoom {
 public:
  using GameRoom::GameRoom;
  EnumRoomType RoomType() const override { return EnumRoomType::IOStyle; }
  std::string RoomName() const override;                         // "castle.v5044"
  double TimeToExpireRoom() const { return _timeToExpireRoom; }  // on the network clock

  // joinRandomOnFail: joins any room if the queued one cannot be joined.
  void TryJoinRoom(bool joinRandomOnFail);
  void JoinAgain();  // the connection broke before the match began

  void OnCreateRoom() override;
  void OnCreateRoomFailed(const Value::Array& codeAndMsg) override;
  void OnRandomJoinFailed(const Value::Array& codeAndMsg) override;
  void OnJoinRoomFailed(const Value::Array& codeAndMsg) override;
  void OnJoinedRoom() override;
  void OnRoomPropertiesChanged(const Table&) override {}
  void OnLeaveRoom() override;
  void OnUpdate() override;
  void OnPeerConnected(NetworkPlayer& newPlayer) override;
  void OnPeerDisconnected(NetworkPlayer& otherPlayer) override;
  void OnDisconnectedFromServer() override;
  void ResetRoom() override {}

 private:
  Routine JoinRoom();
  void GiveUp(int errorCode);
  bool CreateRoom();
  void InitRoom();
  void SetRoomExpireTime();

  bool joinRandomOnFail = true;
  std::string _named;          // the room that was asked for by its name, until its match begins
  bool _needsOwnRoom = false;  // the last room had an unknown level: a random join would only lead back there
  double _timeToExpireRoom = 0;
  int _joinTask = -1;
};
