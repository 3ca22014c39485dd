// What the bots of one kind of match decide with.
#pragma once

#include "engine/object/asset.h"

class Description;

class AILibrary : public Asset {
 public:
  static void Describe(Description& d);
};
