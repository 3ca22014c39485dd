// Animation of gems that fly to the counter.
#pragma once

#include "engine/math/vector.h"
#include "engine/time/tween.h"
#include "game/menu/ui_abstract_context.h"

class UIGemReward : public UIAbstractContext {
 public:
  static constexpr const char* GEM_ANIMATION_TWEEN_ID = "GAT";

  using UIAbstractContext::UIAbstractContext;
  const ContextMembers& Members() const override;

  void UpdateNumGems(int startNumGems, int endNumGems) {
    UpdateNumGems(startNumGems, endNumGems, endNumGems - startNumGems);
  }
  void UpdateNumGems(int startNumGems, int endNumGems, int numParticles);
  void StopAnimation();  // the counter shows the balance
  // Gems of a reveal are paid at its start, but the counter leaves them out until they are shown. Once counted, they
  // are no longer held back.
  void HoldBack(int numGems) { _heldBack = numGems; }
  void ShowHeldBack();  // call it if the reveal was left early
  int ShownBalance() const;
  void ShowParticleEffect(int numGemParticles);
  static float GetTweenDuration(int numGems);  // seconds

  Pushed<bool> VisibleGemsEarned;
  Pushed<int> TextGemsEarned;
  ReadBack<Vector3> GemStartPosition, GemEndPosition;

 private:
  void Reveal(int startNumGems, int endNumGems, int numParticles);

  int _heldBack = 0;
  Tween _waiting;  // delay before the gems appear
};
