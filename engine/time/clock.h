// The clocks of one App. They change only at the start of a frame; App::Step drives them.
#pragma once

#include <cstdint>

class Clock {
 public:
  static constexpr double StepLength = 0.02;  // one physics step, in seconds
  static constexpr double MaxFrame = 0.3;     // seconds; longer frames, as after loading, count as this in game time
  static constexpr double Tolerance = 1e-6;   // seconds; for rounding errors in sums of frame times
  static constexpr double EpochNow = -1;      // starts the wall clock at the device's time

  Clock(double utc, int zoneMinutes);

  // Game time in seconds: stops at time scale 0 and while paused. In a physics step it is the time of that step.
  double Now() const { return _inStep ? _stepNow : _now; }
  float Delta() const { return static_cast<float>(_delta); }
  float TimeScale() const { return static_cast<float>(_scale); }
  void SetTimeScale(float scale);  // 0 or more; takes effect in the next frame

  // The same without the time scale and without the limit for long frames.
  double UnscaledNow() const { return _inStep ? _stepUnscaledNow : _unscaledNow; }
  float UnscaledDelta() const { return static_cast<float>(_unscaledDelta); }

  // Seconds since the App started; runs during a pause too.
  double RealNow() const { return _realNow; }
  int FrameCount() const { return _frames; }

  // Wall clocks: seconds since 1970 as read from that clock.
  double Utc() const { return _utc; }
  double Local() const { return _utc + _zoneMinutes * 60.0; }
  // Makes both follow the device's clock from this call on: after its sleep, in other time zones, with summer time.
  void FollowDevice();

  // For App::Step, and for code that runs a clock by itself.
  void BeginFrame(double realSeconds);
  void PassWhilePaused(double realSeconds);
  bool BeginStep();  // false if no further physics step is due in this frame
  void EndSteps() { _inStep = false; }
  bool InStep() const { return _inStep; }
  // Position of the frame between the last two physics steps, 0 to 1, for the interpolation of bodies.
  float StepFraction() const;

 private:
  void ReadDevice();

  double _now = 0, _delta = 0, _scale = 1, _nextScale = 1;
  double _unscaledNow = 0, _unscaledDelta = 0;
  double _realNow = 0;
  double _stepNow = 0, _stepUnscaledNow = 0;
  double _toSimulate = 0;  // game time that no physics step has covered yet
  double _utc = 0;
  int _zoneMinutes = 0;
  bool _followsDevice = false;
  int _frames = 0;
  bool _inStep = false;
};
