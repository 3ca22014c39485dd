// Real time since it was made, for measuring how long something takes.
#pragma once

#include <chrono>

class Stopwatch {
 public:
  double Seconds() const { return std::chrono::duration<double>(std::chrono::steady_clock::now() - _start).count(); }

 private:
  std::chrono::steady_clock::time_point _start = std::chrono::steady_clock::now();
};
