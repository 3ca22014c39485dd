// Frame pacing: limits the frame rate and spreads frames evenly, whatever the screen's refresh rate.
#pragma once

struct FramePacing {
  // Both in frames per second.
  static FramePacing For(int ofScreen, int wanted);

  // Returns when to begin the next frame, in seconds of any clock. `began` is when the last frame did; `planned` is
  // kept between calls.
  double Next(double began, double& planned) const;

  int interval = 1;  // swap interval: screen refreshes per frame
  double seconds = 1.0 / 60;
  bool isScreens = true;  // vertical sync alone gives this rate, if the driver supports it
};
