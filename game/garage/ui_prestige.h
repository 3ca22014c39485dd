// Progress bar towards the next prestige level.
#pragma once

#include <string>

#include "engine/math/vector.h"
#include "game/menu/ui_abstract_context.h"

class UILevelFillBar : public UIAbstractContext {
 public:
  using UIAbstractContext::UIAbstractContext;
  const ContextMembers& Members() const override;
  void Set(int current, int max, int level, bool tween);

  Pushed<TweenBind<float>> Fill;
  Pushed<TweenBind<std::string>> TextPoints;
  Pushed<TweenBind<int>> TextLevel;

 protected:
  void CountPoints(int current, int max, float seconds, bool tween);
};

class UIPrestige : public UILevelFillBar {
 public:
  using UILevelFillBar::UILevelFillBar;
  const ContextMembers& Members() const override;

  void Refresh();  // from the saved points
  void Refresh(int prestigePoints);
  void Refresh(int prevPoints, int points);                     // level by level
  void ComputeFillBar(int level, int points, float tweenTime);  // of one level, from 0 on
  void UpdateAlmostThere();

  Pushed<float> StarScale;
  PushedReadBack<Vector3> ParticleSpawnPosition;

 private:
  void Celebrate();
};
