// An arrow beside the player's car that shows the way to the next target in the tutorial. An ITargetFinder chooses that
// target.
#pragma once

#include <memory>

#include "engine/math/vector.h"
#include "engine/object/component.h"

class Description;
class GameManager;
class Renderer;

class ITargetFinder {
 public:
  virtual ~ITargetFinder() = default;
  virtual Transform* GetTarget(GameManager& manager, const Vector3& position) const = 0;  // may be null
};

class NullTargetFinder : public ITargetFinder {
 public:
  Transform* GetTarget(GameManager&, const Vector3&) const override { return nullptr; }
};

// Find the nearest one that has not been taken.
class CrownTargetFinder : public ITargetFinder {
 public:
  Transform* GetTarget(GameManager& manager, const Vector3& position) const override;
};
class PowerUpTargetFinder : public ITargetFinder {
 public:
  Transform* GetTarget(GameManager& manager, const Vector3& position) const override;
};

// Its forward axis turns away from the target.
class BaseRadar : public Component {
 public:
  static void Describe(Description& d);
  std::unique_ptr<ITargetFinder> targetFinder = std::make_unique<NullTargetFinder>();
  void OnFrame() override;

 private:
  void Attract(Transform& target, const Vector3& way);

  Ref<Renderer> _renderer;
  Ref<Transform> _target;
  float _driven = 0;  // seconds of driving since it became the target
};
