// The open room: players drop in at random, and bots fill the free places. Rooms of one level, one version and one kind
// of player, newcomers or not, find each other by their properties.
#pragma once

#include "engine/time/routine.h"
#include "game/match/game_room.h"

class IOStyleRoom final : public GameRoom {
 public:
  using GameRoom::GameRoom;
  EnumRoomType RoomType() const override { return EnumRoomType::IOStyle; }
  std::string RoomName() const override;                         // "castle.v5044"
  double TimeToExpireRoom() const { return _timeToExpireRoom; }  // on the network clock

  // joinRandomOnFail: any room will do when the queued one cannot be entered.
  void TryJoinRoom(bool joinRandomOnFail);
  void JoinAgain();  // the line broke before the match began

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
  bool _needsOwnRoom = false;  // the last one was left for its level: a random join would only lead back there
  double _timeToExpireRoom = 0;
  int _joinTask = -1;
};
