#include "game/garage/prestige/prestige_animation_binding.h"

#include "engine/object/describe.h"

REGISTER_TYPE(PrestigeAnimationBinding)

void PrestigeAnimationBinding::CrateAnimation::Describe(Description& d) {
  using Self = CrateAnimation;
  d.Field("deploy", &Self::deploy).Field("waitForClick", &Self::waitForClick).Field("open", &Self::open);
  d.Field("next", &Self::next);
}

void PrestigeAnimationBinding::CameraAnimation::Describe(Description& d) {
  d.Field("deploy", &CameraAnimation::deploy).Field("lookUp", &CameraAnimation::lookUp);
}

void PrestigeAnimationBinding::Describe(Description& d) {
  using Self = PrestigeAnimationBinding;
  d.Field("_crateAnimation", &Self::_crateAnimation)
      .Field("_cameraAnimation", &Self::_cameraAnimation)
      .Field("_skinTokenPrefab", &Self::_skinTokenPrefab)
      .Field("_minSecsBetweenSkips", &Self::_minSecsBetweenSkips);
}
