// How a change runs from its start (0) to its end (1) over its time.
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
  float count = 1;  // runs there and back count two
  float decay = 0;  // 1: the flashes have faded out at the end
};

// The place at a fraction of the time, 0 to 1; may lie beyond 0 and 1 on the way.
float PlaceOf(Ease ease, float fraction, const Flashes& flashes = {});
