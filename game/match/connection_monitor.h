// Watches the line to the relay: keeps some seconds of pings, grades them during a match, and says when the match had
// better go on alone. A component beside the game manager, enabled while a match runs in a room.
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
  void SetRoomType(RoomType type) { _roomType = type; }  // private rooms bear more

  void Reset();
  float GetAveragePing(int seconds) const;  // over one second more than said, as far as it remembers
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

  std::vector<int> _networkPings;  // a ring
  int _currentTrackingIndex = 0;
  std::vector<float> _averagePing;  // entry i over the last i + 1 seconds
  int _historyResentReliableCommand = 0;
  std::vector<int> _deltaResentReliableCommands;  // of each second, the newest first
  std::vector<float> _averageDeltaResent;
  ConnectionStatus _connectionStatus = ConnectionStatus::Healthy;
  int _taskIdReliableCommands = -1, _taskIdAveragePing = -1;
  double _timeInOrangePing = 0, _timeInRedPing = 0;  // when it became so; 0: it is not
  RoomType _roomType = RoomType::IOStyle;
};
