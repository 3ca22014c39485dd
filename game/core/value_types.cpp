#include "game/core/value_types.h"

#include <numeric>

#include "engine/object/app.h"
#include "engine/object/describe.h"

void IntRange::Describe(Description& d) { FIELDS(d, IntRange, minInclusive, maxExclusive); }

int IntRange::GetRandom() const { return App::Current().random.Range(minInclusive, maxExclusive); }

void Range::Describe(Description& d) { FIELDS(d, Range, min, max); }

float BufferedAverage::GetAverage(float latest) {
  _index = (_index + 1) % static_cast<int>(_buffer.size());
  _buffer[_index] = latest;
  return std::accumulate(_buffer.begin(), _buffer.end(), 0.0f) / _buffer.size();
}
