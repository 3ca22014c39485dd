// The clock that all peers of a relay share, as one peer follows it: even within a frame, and never backwards while
// connected. Owned by the RelayClient.
#pragma once

#include <cstdint>
#include <vector>

class NetworkClock {
 public:
  explicit NetworkClock(double appSeconds) : _now(1000 + appSeconds * 1000) {}

  // At the start of each frame, with the real time since the last one.
  void Advance(double seconds);

  // Answers of the relay to the question for its time, on the caller's own clock: it came after the last look at the
  // line, which may have been long ago on a slow machine, and no later than it was seen. Set takes the time over at
  // once, for the beginning of a connection; later answers correct it little by little.
  void Measure(double asked, double lastLook, double seen, uint32_t time);
  void Set(double ownSeconds);
  void Follow(double ownSeconds) { _target = Estimate(ownSeconds); }
  void RunFree();  // without a relay: on from the last value
  int Measurements() const { return _count; }
  int RoundTrip() const { return static_cast<int>(_roundTrip * 1000 + 0.5); }  // ms

  // `fraction`: between the last frame (0) and this one (1).
  uint32_t Milliseconds(double fraction = 1) const;

 private:
  struct Sample {
    double longest, offset;  // that the answer may have taken
  };
  double Estimate(double ownSeconds) const;

  double _now, _last = _now;  // ms, not wrapped
  double _target = -1;        // where the relay's clock seems to be; below 0: unknown
  std::vector<Sample> _samples;
  int _count = 0;
  double _roundTrip = 0;  // seconds, smoothed
};
