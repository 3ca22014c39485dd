// The animation clips of a level-up.
#pragma once

#include "engine/animation/animation_clip.h"
#include "engine/content/template.h"
#include "engine/object/asset.h"

class Description;

class PrestigeAnimationBinding : public Asset {
 public:
  static void Describe(Description& d);
  struct CrateAnimation {
    static void Describe(Description& d);
    Ref<AnimationClip> deploy, waitForClick, open;
    Ref<AnimationClip> next;  // shows what follows the first prize
  };
  struct CameraAnimation {
    static void Describe(Description& d);
    Ref<AnimationClip> deploy, lookUp;
  };
  const CrateAnimation& Crate() const { return _crateAnimation; }
  const CameraAnimation& Camera() const { return _cameraAnimation; }
  Ref<Template> SkinTokenPrefab() const { return _skinTokenPrefab; }
  float MinSecsBetweenSkips() const { return _minSecsBetweenSkips; }

 private:
  CrateAnimation _crateAnimation;
  CameraAnimation _cameraAnimation;
  Ref<Template> _skinTokenPrefab;
  float _minSecsBetweenSkips = 1;
};
