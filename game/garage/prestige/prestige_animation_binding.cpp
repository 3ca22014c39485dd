#include "game/garage/prestige/prestige_animation_binding.h"

#include "engine/object/describe.h"

REGISTER_TYPE(PrestigeAnimationBinding)

void PrestigeAnimationBinding::CrateAnimation::Describe(Description& d) {
  using Self = CrateAnimation;
  FIELDS(d, Self, deploy, waitForClick, open, next);
}

void PrestigeAnimationBinding::CameraAnimation::Describe(Description& d) { FIELDS(d, CameraAnimation, deploy, lookUp); }

void PrestigeAnimationBinding::Describe(Description& d) {
  using Self = PrestigeAnimationBinding;
  FIELDS(d, Self, _crateAnimation, _cameraAnimation, _skinTokenPrefab, _minSecsBetweenSkips);
}
