#include "engine/time/clock.h"

#include <algorithm>
#include <chrono>
#include <ctime>

namespace {

double DeviceUtc() {
  return std::chrono::duration<double>(std::chrono::system_clock::now().time_since_epoch()).count();
}

}  // namespace

Clock::Clock(double utc, int zoneMinutes) : _utc(utc), _zoneMinutes(zoneMinutes) {
  if (utc == EpochNow) _utc = DeviceUtc();
}

void Clock::FollowDevice() {
  _followsDevice = true;
  ReadDevice();
}

void Clock::ReadDevice() {
  _utc = DeviceUtc();
  const auto now = static_cast<std::time_t>(_utc);
  std::tm local{};
  tzset();  // the device's time zone may have changed
  localtime_r(&now, &local);
  _zoneMinutes = static_cast<int>(local.tm_gmtoff / 60);
}

void Clock::SetTimeScale(float scale) { _nextScale = scale > 0 ? scale : 0; }

void Clock::BeginFrame(double realSeconds) {
  PassWhilePaused(realSeconds);
  ++_frames;
  _scale = _nextScale;
  _unscaledDelta = std::max(realSeconds, 0.0);
  _unscaledNow += _unscaledDelta;
  _delta = std::min(_unscaledDelta, MaxFrame) * _scale;
  _now += _delta;
  _toSimulate += _delta;
}

void Clock::PassWhilePaused(double realSeconds) {
  _realNow += std::max(realSeconds, 0.0);
  _utc += std::max(realSeconds, 0.0);
  if (_followsDevice) ReadDevice();
}

bool Clock::BeginStep() {
  _inStep = _toSimulate >= StepLength - Tolerance && _delta > 0;
  if (!_inStep) return false;
  _toSimulate = std::max(_toSimulate - StepLength, 0.0);
  _stepNow = _now - _toSimulate;
  _stepUnscaledNow = _unscaledNow - _unscaledDelta * std::min(_toSimulate / _delta, 1.0);
  return true;
}

float Clock::StepFraction() const { return static_cast<float>(std::clamp(_toSimulate / StepLength, 0.0, 1.0)); }
