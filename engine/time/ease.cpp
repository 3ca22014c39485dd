#include "engine/time/ease.h"

#include <algorithm>
#include <cmath>
#include <iterator>

#include "engine/math/scalar.h"

namespace {

constexpr float Overshoot = 1.70158f;  // of the back eases: a tenth of the way

using Shape = float (*)(float);  // the ease-in function of each family

template <int Power>
float PowerOf(float t) {
  float result = t;
  for (int i = 1; i < Power; ++i) result *= t;
  return result;
}
float Sine(float t) { return 1 - std::cos(t * Pi / 2); }
float Exponential(float t) { return std::exp2(10 * (t - 1)); }
float Back(float t) { return t * t * ((Overshoot + 1) * t - Overshoot); }
float LongBack(float t) {  // for InOutBack, as Back joined to its mirror image would overshoot less
  constexpr float Longer = Overshoot * 1.525f;
  return t * t * ((Longer + 1) * t - Longer);
}
float Bounce(float t) {
  struct Arc {
    float end, middle, height;
  };
  static constexpr Arc arcs[] = {{1, 0, 0}, {2, 1.5f, 0.75f}, {2.5f, 2.25f, 0.9375f}, {2.75f, 2.625f, 0.984375f}};
  const float time = (1 - t) * 2.75f;  // the bounces shrink towards the start
  const Arc& arc = *std::find_if(std::begin(arcs), std::end(arcs) - 1, [=](const Arc& a) { return time < a.end; });
  return 1 - arc.height - (time - arc.middle) * (time - arc.middle);
}

enum class Side { In, Out, InOut };

float Place(Shape in, Side side, float t) {
  if (side == Side::In) return in(t);
  if (side == Side::Out) return 1 - in(1 - t);
  return t < 0.5f ? in(2 * t) / 2 : 1 - in(2 - 2 * t) / 2;
}

float Flash(Side side, float t, const Flashes& flashes) {
  const float wave = 1 - std::fabs(1 - Repeat(flashes.count * t, 2));
  return Place(PowerOf<2>, side, wave) * (1 - flashes.decay * t);
}

}  // namespace

float PlaceOf(Ease ease, float fraction, const Flashes& flashes) {
  const float t = Clamp01(fraction);
  if (ease == Ease::OutFlash) return Flash(Side::Out, t, flashes);
  if (ease == Ease::InOutFlash) return Flash(Side::InOut, t, flashes);
  if (ease == Ease::Linear || t == 0 || t == 1) return t;

  static constexpr Shape Families[] = {PowerOf<2>, PowerOf<3>, PowerOf<4>, PowerOf<5>, Sine, Exponential, Back, Bounce};
  const int index = static_cast<int>(ease) - 1;
  const Side side = static_cast<Side>(index % 3);
  return Place(ease == Ease::InOutBack ? LongBack : Families[index / 3], side, t);
}

const EnumMembers& MembersOf(Ease) {
  static const EnumMembers members = [] {
    static constexpr const char* Names[] = {
        "Linear",    "InQuad",    "OutQuad",    "InOutQuad",   "InCubic",   "OutCubic",   "InOutCubic",
        "InQuart",   "OutQuart",  "InOutQuart", "InQuint",     "OutQuint",  "InOutQuint", "InSine",
        "OutSine",   "InOutSine", "InExpo",     "OutExpo",     "InOutExpo", "InBack",     "OutBack",
        "InOutBack", "InBounce",  "OutBounce",  "InOutBounce", "OutFlash",  "InOutFlash"};
    EnumMembers list;
    for (const char* name : Names) list.emplace_back(name, static_cast<int64_t>(list.size()));
    return list;
  }();
  return members;
}
