#include "game/garage/store/ui_gem_reward.h"

#include "engine/object/app.h"
#include "game/core/utils.h"
#include "game/effects/audio_manager.h"
#include "game/effects/particle_library.h"
#include "game/effects/particle_vacuum.h"
#include "game/menu/ui_main_menu_binding.h"
#include "game/menu/ui_main_scroll_view.h"
#include "game/profile/player_persistent_state.h"
#include "game/ui_framework/context_members.h"

BINDABLE(UIGemReward, UIAbstractContext, VisibleGemsEarned, TextGemsEarned, GemStartPosition, GemEndPosition)

void UIGemReward::ShowHeldBack() {
  if (std::exchange(_heldBack, 0) == 0) return;
  StopAnimation();
  ParentBinding().MainScrollView->Gems = ShownBalance();
}

void UIGemReward::UpdateNumGems(int startNumGems, int endNumGems, int numParticles) {
  StopAnimation();
  HoldBack(std::max(0, PlayerState().Gems() - endNumGems));
  UIMainScrollView& bar = *ParentBinding().MainScrollView;
  if (endNumGems < startNumGems) {
    bar.Gems = endNumGems;
    return;
  }
  bar.Gems = startNumGems;
  _waiting = Utils::After(0.5f, this, [=, this] { Reveal(startNumGems, endNumGems, numParticles); });
}

void UIGemReward::Reveal(int startNumGems, int endNumGems, int numParticles) {
  VisibleGemsEarned = true;
  TextGemsEarned = endNumGems - startNumGems;
  ShowParticleEffect(numParticles);
  auto count = [this](int, int gems) {
    VisibleGemsEarned = false;
    ParentBinding().MainScrollView->Gems = gems;
  };
  Utils::DoIntegerTween(startNumGems, endNumGems, GetTweenDuration(endNumGems - startNumGems),
                        Callback<int, int>(this, count))
      .Delay(2)
      .Id(GEM_ANIMATION_TWEEN_ID);
}

void UIGemReward::StopAnimation() {
  Tweens& tweens = App::Current().Part<Tweens>();
  if (!_waiting.IsRunning() && !tweens.IsRunning(GEM_ANIMATION_TWEEN_ID)) return;
  _waiting.Kill();
  tweens.Kill(GEM_ANIMATION_TWEEN_ID);
  VisibleGemsEarned = false;
  ParentBinding().MainScrollView->Gems = ShownBalance();
}

int UIGemReward::ShownBalance() const { return PlayerState().Gems() - _heldBack; }

void UIGemReward::ShowParticleEffect(int numGemParticles) {
  if (numGemParticles < 1) return;
  AudioManager::Instance()->PlaySound("UIFlourish", 0);
  ParticleVacuum::Play(ParticleLibraryConsts::UI_PARTICLE_SYSTEM_GEM_VACUUM_ID, numGemParticles, GemStartPosition.Get(),
                       GemEndPosition.Get(), 10);
}

float UIGemReward::GetTweenDuration(int numGems) {
  const int perSecond = numGems > 400 ? 200 : numGems > 200 ? 100 : numGems > 100 ? 50 : numGems > 50 ? 25 : 10;
  return static_cast<float>(numGems) / static_cast<float>(perSecond);
}
