// Monitors the connection to the relay: keeps some seconds of pings, grades the connection during a match, and reports
// when the match should go on in single player mode. A component of the game manager's object, enabled while a match
// runs in a room.
#pragma once

#include <vector>

#include "engine/object/component.h"
#include "engine/object/event.h"
#include "engine/time/routine.h"
#include "game/match/room_type.h"

enum class ConnectionStatus { Healthy, Warning, Bad, SuperBad, ForceLeave };

class ConnectionMonitor : public Component {
 public:
  using ConnectionStatus = ::ConnectionStatus;

  ConnectionStatus Status() const { return _connectionStatus; }
  Callback<ConnectionStatus> onConnectionStatusChange;
  void SetRoomType(RoomType type) { _roomType = type; }  // private rooms tolerate bad connections longer

  void Reset();
  float GetAveragePing(int seconds) const;  // over one second more than given, at most the whole history
  bool IsFastEnough() const;                // to play with others
  int ConnectionQuality() const;
  float AverageResentIncrease() const;

  void OnCreate() override;
  void OnEnable() override { Reset(); }
  void OnFrame() override;
  void OnLateFrame() override;
  void OnDestroy() override;

 private:
  Routine TrackPing();
  Routine TrackResentCommands();
  void SetStatus(ConnectionStatus status);

  static constexpr int FramesPerSecond = 60;

  std::vector<int> _networkPings;  // ring buffer
  int _currentTrackingIndex = 0;
  std::vector<float> _averagePing;  // entry i over the last i + 1 seconds
  int _historyResentReliableCommand = 0;
  std::vector<int> _deltaResentReliableCommands;  // of each second, the newest first
  std::vector<float> _averageDeltaResent;
  ConnectionStatus _connectionStatus = ConnectionStatus::Healthy;
  int _taskIdReliableCommands = -1, _taskIdAveragePing = -1;
  double _timeInOrangePing = 0, _timeInRedPing = 0;  // since when it is Bad or SuperBad; 0 if it is not
  RoomType _roomType = RoomType::IOStyle;
};
