#include "engine/time/random.h"

#include <bit>
#include <cmath>

// All results are exact or rounded only once, so fused multiply-add instructions do not change them. This keeps the
// numbers the same on every machine.

namespace {

// Points are drawn on an integer grid, so that sums of their squares are exact.
constexpr int Radius = 1 << 23;

struct GridPoint {
  int64_t x = 0, y = 0, z = 0;
  int64_t LengthSquared() const { return x * x + y * y + z * z; }
  bool IsInside() const { return LengthSquared() <= static_cast<int64_t>(Radius) * Radius; }
  Vector3 DividedBy(double length) const {
    return {static_cast<float>(x / length), static_cast<float>(y / length), static_cast<float>(z / length)};
  }
};

int DrawOnGrid(Random& random) { return random.Range(-Radius, Radius + 1); }

GridPoint DrawInSphere(Random& random) {
  GridPoint point;
  do {
    point = {DrawOnGrid(random), DrawOnGrid(random), DrawOnGrid(random)};  // braces: from left to right
  } while (!point.IsInside());
  return point;
}

}  // namespace

void Random::Seed(uint64_t seed) {
  for (uint64_t& word : _state.words) {  // SplitMix64: spreads similar seeds, and never leaves both words 0
    seed += 0x9e3779b97f4a7c15;
    word = (seed ^ (seed >> 30)) * 0xbf58476d1ce4e5b9;
    word = (word ^ (word >> 27)) * 0x94d049bb133111eb;
    word ^= word >> 31;
  }
}

// xoroshiro128++; its period is 2^128 - 1.
uint64_t Random::Next() {
  auto& [a, b] = _state.words;
  const uint64_t result = std::rotl(a + b, 17) + a;
  b ^= a;
  a = std::rotl(a, 49) ^ b ^ (b << 21);
  b = std::rotl(b, 28);
  return result;
}

float Random::Range(float least, float most) {
  constexpr double Last = (1 << 24) - 1;
  const double place = static_cast<double>(Next() >> 40);  // 0 to Last; with a float's 24 bits both products are exact
  return static_cast<float>((least * (Last - place) + most * place) / Last);
}

int Random::Range(int least, int end) {
  if (end <= least) return least;
  const uint64_t count = static_cast<uint64_t>(static_cast<int64_t>(end) - least);
  return static_cast<int>(least + static_cast<int64_t>((static_cast<unsigned __int128>(Next()) * count) >> 64));
}

// The sum of twelve uniform numbers is nearly normally distributed, with a deviation of 1.
float Random::Normal(float mean, float deviation) {
  constexpr int64_t Last = (1 << 24) - 1;
  int64_t sum = -6 * Last;
  for (int i = 0; i < 12; ++i) sum += static_cast<int64_t>(Next() >> 40);
  return static_cast<float>(mean + deviation * static_cast<double>(sum) / Last);
}

Vector3 Random::InUnitSphere() { return DrawInSphere(*this).DividedBy(Radius); }

Vector3 Random::OnUnitSphere() {
  GridPoint point;
  while (point.LengthSquared() == 0) point = DrawInSphere(*this);
  return point.DividedBy(std::sqrt(static_cast<double>(point.LengthSquared())));
}

Vector2 Random::InUnitDisc() {
  GridPoint point;
  do {
    point = {DrawOnGrid(*this), DrawOnGrid(*this)};
  } while (!point.IsInside());
  const Vector3 place = point.DividedBy(Radius);
  return {place.x, place.y};
}
