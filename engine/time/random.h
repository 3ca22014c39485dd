// Random number generator that gives the same numbers on every machine for the same seed. Each App has two: one for
// game rules, and one for effects that are only seen or heard.
#pragma once

#include <cstdint>
#include <utility>
#include <vector>

#include "engine/math/vector.h"

class Random {
 public:
  // The complete state, as a copyable value.
  struct State {
    uint64_t words[2] = {0, 0};
    bool operator==(const State&) const = default;
  };

  explicit Random(uint64_t seed = 1) { Seed(seed); }

  float Range(float least, float most);  // both ends included
  int Range(int least, int end);         // [least, end); least when the range is empty
  float Value() { return Range(0.0f, 1.0f); }
  float Normal(float mean, float deviation);  // at most six deviations away
  Vector3 InUnitSphere();
  Vector3 OnUnitSphere();
  Vector2 InUnitDisc();
  template <class T>
  void Shuffle(std::vector<T>& list) {
    for (int i = static_cast<int>(list.size()) - 1; i > 0; --i) std::swap(list[i], list[Range(0, i + 1)]);
  }

  void Seed(uint64_t seed);
  State Save() const { return _state; }
  void Restore(const State& state) { _state = state; }

 private:
  uint64_t Next();

  State _state;
};
