#include "engine/network/network_clock.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr size_t MaxSamples = 10;
constexpr double Weight = 0.25;     // of a new round trip in the smoothed one
constexpr double Correction = 0.1;  // the share of passing time by which the clock may run faster or slower
constexpr double MaxDrift = 250;    // ms; beyond it, the clock leaps forward or stands still
constexpr double Wrap = 4294967296.0;

}  // namespace

void NetworkClock::Advance(double seconds) {
  const double passed = seconds * 1000;
  _last = _now;
  _now += passed;
  if (_target < 0) return;
  const double error = _target - _now;
  const double least = error < -MaxDrift ? -passed : -passed * Correction;
  const double most = error > MaxDrift ? error : passed * Correction;
  _now += std::clamp(error, least, most);
}

void NetworkClock::Measure(double asked, double lastLook, double seen, uint32_t time) {
  const double earliest = std::max(asked, lastLook), roundTrip = earliest - asked;
  // The relay's clock wraps, ours does not: choose the offset that is nearest to the last one.
  double offset = time - (asked + (earliest + seen) / 2) / 2 * 1000;
  if (!_samples.empty()) offset += std::round((_samples.back().offset - offset) / Wrap) * Wrap;
  _samples.push_back({seen - asked, offset});
  if (_samples.size() > MaxSamples) _samples.erase(_samples.begin());
  _roundTrip = _count == 0 ? roundTrip : _roundTrip + (roundTrip - _roundTrip) * Weight;
  ++_count;
}

// Uses the sample with the shortest round trip, as its error is smallest.
double NetworkClock::Estimate(double ownSeconds) const {
  auto best = std::min_element(_samples.begin(), _samples.end(),
                               [](const Sample& a, const Sample& b) { return a.longest < b.longest; });
  return ownSeconds * 1000 + best->offset;
}

void NetworkClock::Set(double ownSeconds) { _now = _last = _target = Estimate(ownSeconds); }

void NetworkClock::RunFree() {
  _samples.clear();
  _target = -1;
  _count = 0;
  _roundTrip = 0;
}

uint32_t NetworkClock::Milliseconds(double fraction) const {
  return static_cast<uint32_t>(static_cast<int64_t>(_last + (_now - _last) * fraction));
}
