// Picks one of many scores, for a brain.
#pragma once

#include <span>

#include "engine/object/enum.h"

class Description;
class Random;

struct Selector {
  enum class Kind {
    Highest,     // the first one of equals
    Tournament,  // the best of a few drawn at random
    Weighted     // at random, in proportion to the scores
  };
  static void Describe(Description& d);

  // Returns the index of a score; -1 if none is above 0.
  int Pick(std::span<const float> scores, Random& random) const;

  Kind kind = Kind::Highest;
  int size = 2;      // of a tournament
  float cutOff = 0;  // lower scores count as 0

 private:
  bool IsOpen(float score) const { return score > 0 && score >= cutOff; }
};

const EnumMembers& MembersOf(Selector::Kind);
