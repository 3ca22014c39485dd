// When frames begin: at most so many a second and evenly spread, on whatever screen.
#pragma once

struct FramePacing {
  // Both in pictures a second.
  static FramePacing For(int ofScreen, int wanted);

  // When to begin the next frame, in seconds of any clock. `planned` is kept between calls; `began` tells when the last
  // frame did.
  double Next(double began, double& planned) const;

  int interval = 1;  // how many of the screen's own pictures the driver is to wait for
  double seconds = 1.0 / 60;
  bool isScreens = true;  // the screen keeps this pace by itself, where the driver waits for it
};
