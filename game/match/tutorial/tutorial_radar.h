// An arrow round the player's car in the tutorial, which shows the way to what he shall drive to next. What that is, an
// ITargetFinder says.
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
  virtual Transform* GetTarget(GameManager& manager, const Vector3& position) const = 0;  // may be none
};

class NullTargetFinder : public ITargetFinder {
 public:
  Transform* GetTarget(GameManager&, const Vector3&) const override { return nullptr; }
};

// Nearest ones that nobody has taken yet.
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
  float _driven = 0;  // seconds, since that is the target
};
