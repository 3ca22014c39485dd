// Measures the CPU time of this thread, which does not depend on how busy the machine is.
#pragma once

#include <ctime>

class Stopwatch {
 public:
  double Seconds() const { return Now() - _start; }

 private:
  static double Now() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) + 1e-9 * static_cast<double>(time.tv_nsec);
  }
  double _start = Now();
};
