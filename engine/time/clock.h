// The clocks of one App. All are sampled at the start of a frame and constant within it; App::Step alone drives them.
#pragma once

#include <cstdint>

class Clock {
 public:
  static constexpr double StepLength = 0.02;  // one physics step, in seconds
  static constexpr double MaxFrame = 0.3;     // a loading pause counts for no more game time than this
  static constexpr double Tolerance = 1e-6;   // sums of frames are not exact: a moment so near has come
  static constexpr double EpochNow = -1;      // start the wall clock from the device's own

  Clock(double utc, int zoneMinutes);

  // Game time: stands still at time scale 0 and during a pause. In a physics step it reads the moment of that step.
  double Now() const { return _inStep ? _stepNow : _now; }
  float Delta() const { return static_cast<float>(_delta); }
  float TimeScale() const { return static_cast<float>(_scale); }
  void SetTimeScale(float scale);  // 0 or more; holds from the next frame on

  // The same without the time scale; a loading pause counts whole.
  double UnscaledNow() const { return _inStep ? _stepUnscaledNow : _unscaledNow; }
  float UnscaledDelta() const { return static_cast<float>(_unscaledDelta); }

  // Seconds since the App started; runs during a pause too.
  double RealNow() const { return _realNow; }
  int FrameCount() const { return _frames; }

  // Wall clocks: seconds since 1970 as read from that clock.
  double Utc() const { return _utc; }
  double Local() const { return _utc + _zoneMinutes * 60.0; }
  // From now on both are the device's own, whatever it sleeps through, and wherever and in which season it is.
  void FollowDevice();

  // For App::Step and for what ticks in steps of its own.
  void BeginFrame(double realSeconds);
  void PassWhilePaused(double realSeconds);
  bool BeginStep();  // false when no physics step is due any more in this frame
  void EndSteps() { _inStep = false; }
  bool InStep() const { return _inStep; }
  // Place of the frame between the last two physics steps, 0 to 1: where interpolated bodies are shown.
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
