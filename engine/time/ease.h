// Easing functions: how a change gets from its start (0) to its end (1).
#pragma once

#include "engine/object/enum.h"

enum class Ease {
  Linear,
  InQuad,
  OutQuad,
  InOutQuad,
  InCubic,
  OutCubic,
  InOutCubic,
  InQuart,
  OutQuart,
  InOutQuart,
  InQuint,
  OutQuint,
  InOutQuint,
  InSine,
  OutSine,
  InOutSine,
  InExpo,
  OutExpo,
  InOutExpo,
  InBack,
  OutBack,
  InOutBack,
  InBounce,
  OutBounce,
  InOutBounce,
  OutFlash,  // runs to the end and back several times
  InOutFlash
};

const EnumMembers& MembersOf(Ease);

struct Flashes {
  float count = 1;  // there and back counts as two
  float decay = 0;  // 1: the flashes have faded out at the end
};

// The progress at a fraction of the time, 0 to 1. May overshoot on the way.
float PlaceOf(Ease ease, float fraction, const Flashes& flashes = {});
