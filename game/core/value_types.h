// Small values that settings and components are made of.
#pragma once

#include <vector>

class Description;

struct IntRange {
  static void Describe(Description& d);
  int GetRandom() const;  // [minInclusive, maxExclusive)

  int minInclusive = 0;
  int maxExclusive = 0;
};

struct Range {
  static void Describe(Description& d);
  float Length() const { return max - min; }

  float min = 0;
  float max = 1;
};

// Average of the latest few values; those not yet given count as 0.
class BufferedAverage {
 public:
  explicit BufferedAverage(int size) : _buffer(size) {}
  float GetAverage(float latest);
  void Clear() { _buffer.assign(_buffer.size(), 0); }

 private:
  std::vector<float> _buffer;
  int _index = 0;
};
