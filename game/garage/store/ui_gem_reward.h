// Gems that fly to their counter, which counts along.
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
  // What a reveal brings is the player's from the first, but he is to see it come: until then the counter leaves it
  // out. Whatever is counted up to is no longer held back.
  void HoldBack(int numGems) { _heldBack = numGems; }
  void ShowHeldBack();  // the reveal was left before its end
  int ShownBalance() const;
  void ShowParticleEffect(int numGemParticles);
  static float GetTweenDuration(int numGems);  // seconds

  Pushed<bool> VisibleGemsEarned;
  Pushed<int> TextGemsEarned;
  ReadBack<Vector3> GemStartPosition, GemEndPosition;

 private:
  void Reveal(int startNumGems, int endNumGems, int numParticles);

  int _heldBack = 0;
  Tween _waiting;  // to be revealed
};
