#include "engine/decision/selector.h"

#include <algorithm>

#include "engine/object/describe.h"
#include "engine/time/random.h"

void Selector::Describe(Description& d) { FIELDS(d, Selector, kind, size, cutOff); }

const EnumMembers& MembersOf(Selector::Kind) {
  static const EnumMembers members{{"Highest", 0}, {"Tournament", 1}, {"Weighted", 2}};
  return members;
}

int Selector::Pick(std::span<const float> scores, Random& random) const {
  int open = 0, best = -1, picked = -1;
  float sum = 0;
  for (size_t i = 0; i < scores.size(); ++i) {
    if (!IsOpen(scores[i])) continue;
    ++open;
    sum += scores[i];
    if (best < 0 || scores[i] > scores[best]) best = static_cast<int>(i);
  }
  if (open < 2 || kind == Kind::Highest) return best;

  // Finds the eligible score at a place: counted in scores, or for Weighted in their running sum.
  auto findAt = [&](float place) {
    int last = -1;
    for (size_t i = 0; i < scores.size() && place >= 0; ++i) {
      if (!IsOpen(scores[i])) continue;
      place -= kind == Kind::Weighted ? scores[i] : 1;
      last = static_cast<int>(i);
    }
    return last;
  };
  if (kind == Kind::Weighted) return findAt(random.Range(0.0f, sum));
  for (int drawn = 0; drawn < std::max(size, 1); ++drawn) {
    const int one = findAt(static_cast<float>(random.Range(0, open)));
    if (picked < 0 || scores[one] > scores[picked]) picked = one;
  }
  return picked;
}
