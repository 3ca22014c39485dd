#include "game/match/connection_monitor.h"

#include <algorithm>
#include <numeric>

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "game/core/frame_task_runner.h"
#include "game/core/relay.h"
#include "game/match/network_settings.h"
#include "game/profile/analytics_tracker_new.h"

REGISTER_TYPE(ConnectionMonitor)

namespace {

int GradeOf(float ping) {
  const auto& limits = NetworkSettings::Instance()->ConnectionQualityThreshold();
  const auto limit = std::find_if(limits.begin(), limits.end(), [&](int most) { return ping < most; });
  return static_cast<int>(limit - limits.begin());
}

}  // namespace

void ConnectionMonitor::OnCreate() {
  const int seconds = NetworkSettings::Instance()->TotalTrackingSeconds();
  _networkPings.resize(seconds * FramesPerSecond);
  _averagePing.resize(seconds);
  _deltaResentReliableCommands.resize(seconds);
  _averageDeltaResent.resize(seconds);
  Reset();
  _taskIdAveragePing = FrameTaskRunner::RunOnce(TrackPing(), this);
  _taskIdReliableCommands = FrameTaskRunner::RunOnce(TrackResentCommands(), this);
  SetEnabled(false);
}

void ConnectionMonitor::OnDestroy() {
  FrameTaskRunner::DestroyRunner(_taskIdAveragePing, true);
  FrameTaskRunner::DestroyRunner(_taskIdReliableCommands, true);
}

void ConnectionMonitor::Reset() {
  const int ping = Client().Ping();
  std::fill(_averagePing.begin(), _averagePing.end(), static_cast<float>(ping));
  std::fill(_averageDeltaResent.begin(), _averageDeltaResent.end(), 0.0f);
  std::fill(_deltaResentReliableCommands.begin(), _deltaResentReliableCommands.end(), 0);
  _historyResentReliableCommand = Client().ResentCommands();
  std::fill(_networkPings.begin(), _networkPings.end(), ping);
  _currentTrackingIndex = 0;
  SetStatus(ConnectionStatus::Healthy);
  _timeInOrangePing = _timeInRedPing = 0;
}

Routine ConnectionMonitor::TrackPing() {
  for (;; co_await EndOfFrame()) {
    const int size = static_cast<int>(_networkPings.size());
    if (Client().Offline() || size == 0) continue;
    const int ping = Client().Ping();
    _networkPings[_currentTrackingIndex] = ping;
    _currentTrackingIndex = (_currentTrackingIndex + 1) % size;
    for (int i = 0; i < std::ssize(_averagePing); ++i) {
      const int window = FramesPerSecond * (i + 1);
      const int oldest = (_currentTrackingIndex - window + size) % size;
      _averagePing[i] += static_cast<float>(ping - _networkPings[oldest]) / window;
    }
  }
}

Routine ConnectionMonitor::TrackResentCommands() {
  for (;; co_await Seconds(1)) {
    if (Client().Offline() || !IsEnabled() || _deltaResentReliableCommands.empty()) continue;
    auto& deltas = _deltaResentReliableCommands;
    const int count = Client().ResentCommands();
    std::rotate(deltas.begin(), deltas.end() - 1, deltas.end());
    deltas[0] = count - _historyResentReliableCommand;
    for (size_t j = 0; j < deltas.size(); ++j) {
      _averageDeltaResent[j] = static_cast<float>(std::accumulate(deltas.begin(), deltas.begin() + j + 1, 0)) / (j + 1);
    }
    _historyResentReliableCommand = count;
  }
}

void ConnectionMonitor::OnFrame() {
  const bool isPoor = _connectionStatus == ConnectionStatus::Bad || _connectionStatus == ConnectionStatus::SuperBad;
  if (Client().Offline() || !isPoor) return;
  auto settings = NetworkSettings::Instance();
  const auto& limits = _roomType == RoomType::PrivateGame ? settings->ForceLeaveThresholdConnectionQualityPrivateMatch()
                                                          : settings->ForceLeaveThresholdConnectionQuality();
  const double now = App::Current().clock.RealNow();
  if ((_timeInOrangePing != 0 && now - _timeInOrangePing > limits.at(1)) ||
      (_timeInRedPing != 0 && now - _timeInRedPing > limits.at(2))) {
    SetStatus(ConnectionStatus::ForceLeave);
  }
}

void ConnectionMonitor::OnLateFrame() {
  if (Client().Offline()) return;
  const int ping = Client().Ping();
  if (_connectionStatus != ConnectionStatus::ForceLeave) AnalyticsTrackerNew::Instance().TrackPing(ping);
  SetStatus(static_cast<ConnectionStatus>(std::min(3, GradeOf(static_cast<float>(ping)))));
}

void ConnectionMonitor::SetStatus(ConnectionStatus status) {
  if (status == _connectionStatus) return;
  _connectionStatus = status;
  const double now = App::Current().clock.RealNow();
  switch (status) {
    case ConnectionStatus::SuperBad:
      _timeInRedPing = now;
      break;
    case ConnectionStatus::Bad:
      _timeInRedPing = 0;
      _timeInOrangePing = now;
      break;
    case ConnectionStatus::ForceLeave:
      break;
    default:
      _timeInRedPing = _timeInOrangePing = 0;
  }
  onConnectionStatusChange(status);
}

float ConnectionMonitor::GetAveragePing(int seconds) const {
  if (_averagePing.empty()) return 0;
  return _averagePing[std::clamp(seconds, 0, static_cast<int>(_averagePing.size()) - 1)];
}

bool ConnectionMonitor::IsFastEnough() const {
  const auto settings = NetworkSettings::Instance();
  return GetAveragePing(settings->AveragePingSampleTime()) <= settings->SinglerPlayerPingThresholdInMenu();
}

int ConnectionMonitor::ConnectionQuality() const {
  return _averagePing.empty() ? static_cast<int>(NetworkSettings::Instance()->ConnectionQualityThreshold().size())
                              : GradeOf(_averagePing[0]);
}

float ConnectionMonitor::AverageResentIncrease() const {
  return _averageDeltaResent.empty() ? 0 : _averageDeltaResent.back();
}
