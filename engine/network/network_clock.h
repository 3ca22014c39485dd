// Clock synchronisation: follows the relay's clock, which all peers share. Never runs backwards while connected. Owned
// by the RelayClient.
#pragma once

#include <cstdint>
#include <vector>

class NetworkClock {
 public:
  explicit NetworkClock(double appSeconds) : _now(1000 + appSeconds * 1000) {}

  // At the start of each frame, with the real time since the last one.
  void Advance(double seconds);

  // Adds a sample: the relay's `time`, which was asked for and seen at these times of the caller's own clock. The
  // answer may have arrived at any time since `lastLook`, when the caller last polled its connection; on a slow machine
  // that can be long ago.
  void Measure(double asked, double lastLook, double seen, uint32_t time);
  void Set(double ownSeconds);  // jumps to the relay's time, when a connection begins
  void Follow(double ownSeconds) { _target = Estimate(ownSeconds); }  // corrects the clock little by little
  void RunFree();                                                     // without a relay: continues from the last value
  int Measurements() const { return _count; }
  int RoundTrip() const { return static_cast<int>(_roundTrip * 1000 + 0.5); }  // ms

  // `fraction`: between the last frame (0) and this one (1).
  uint32_t Milliseconds(double fraction = 1) const;

 private:
  struct Sample {
    double longest, offset;  // upper limit of the round trip in seconds; the relay's time minus ours in ms
  };
  double Estimate(double ownSeconds) const;

  double _now, _last = _now;  // ms, not wrapped
  double _target = -1;        // estimate of the relay's clock; below 0 if unknown
  std::vector<Sample> _samples;
  int _count = 0;
  double _roundTrip = 0;  // seconds, smoothed
};
