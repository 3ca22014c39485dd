// Carries a hovercraft over water for some seconds; then the car sinks. On land the time refills.
#pragma once

#include "engine/content/layers.h"
#include "engine/object/component.h"
#include "engine/object/event.h"
#include "game/arena/indicators/time_indicator.h"

class Collider;
class Description;

class HoverSkirt final : public Component {
 public:
  static void Describe(Description& d);

  float HoverProgress() const { return _hoverTimeLeft / _hoverTime; }  // 1: full, 0: it sinks

  void OnEnable() override;
  void OnFrame() override;
  void OnDisable() override;

 private:
  bool IsOverWater() const;
  void Land();

  Ref<Collider> _collider;  // stands on surfaces that carry only hovercraft
  float _hoverTime = 5;     // seconds
  LayerMask _hoverLayer;
  WiredEvent<> _onHover, _onLand;

  bool _isHoverOnHoverable = false;
  float _hoverTimeLeft = 0;
};

class HovercraftTimeIndicator final : public TimeIndicator {
 public:
  static void Describe(Description& d);
  float Progress() const override { return _hoverSkirt->HoverProgress(); }

 private:
  Ref<HoverSkirt> _hoverSkirt;
};
