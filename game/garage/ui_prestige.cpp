#include "game/garage/ui_prestige.h"

#include "engine/object/app.h"
#include "game/core/utils.h"
#include "game/effects/audio_manager.h"
#include "game/effects/particle_library.h"
#include "game/library/prestige_map.h"
#include "game/menu/ui_main_menu_binding.h"
#include "game/menu/ui_main_scroll_view.h"
#include "game/profile/player_persistent_state.h"
#include "game/ui_framework/context_members.h"

BINDABLE(UILevelFillBar, UIAbstractContext, Fill, TextPoints, TextLevel)
BINDABLE(UIPrestige, UILevelFillBar, StarScale, ParticleSpawnPosition)

namespace {

std::string PartOf(int value, int whole) { return std::to_string(value) + "/" + std::to_string(whole); }
int ThresholdOf(int level) { return PrestigeMap::PrestigeLevels()[level].points; }

}  // namespace

void UILevelFillBar::Set(int current, int max, int level, bool tween) {
  Fill = BindUtils::TweenBind(static_cast<float>(current) / static_cast<float>(max), tween);
  if (tween) {
    CountPoints(current, max, 0.5f, true);
  } else {
    TextPoints = PartOf(current, max);
  }
  TextLevel = BindUtils::TweenBind(level, tween);
}

void UILevelFillBar::CountPoints(int current, int max, float seconds, bool tween) {
  auto show = [this, max, tween](int, int now) { TextPoints = BindUtils::TweenBind(PartOf(now, max), tween); };
  Utils::DoIntegerTween(0, current, seconds, Callback<int, int>(this, show));
}

void UIPrestige::Refresh() { Refresh(PlayerState().PrestigePoints()); }

void UIPrestige::Refresh(int prestigePoints) {
  App::Current().Part<Tweens>().Kill(this);  // a running count would end at the old value
  const int level = PrestigeMap::GetLevel(prestigePoints);
  if (level >= PrestigeMap::MaxPrestigeLevel()) {
    TextLevel = level;
    TextPoints = std::string("Max");
    Fill = 1.0f;
  } else if (level > 0) {
    const int base = ThresholdOf(level - 1);
    Set(prestigePoints - base, ThresholdOf(level) - base, level, false);
  }
  UpdateAlmostThere();
}

void UIPrestige::UpdateAlmostThere() { ParentBinding().MainScrollView->RefreshAlmostThereVisibility(); }

void UIPrestige::ComputeFillBar(int level, int points, float tweenTime) {
  if (level + 1 >= PrestigeMap::MaxPrestigeLevel()) {
    Fill = 1.0f;
    TextPoints = std::string("Max");
    return;
  }
  const int base = ThresholdOf(level), span = ThresholdOf(level + 1) - base, end = std::min(points - base, span);
  CountPoints(end, span, tweenTime, false);
  const float part = static_cast<float>(end) / static_cast<float>(span);
  Fill = BindUtils::TweenBind(part, true, part * tweenTime);
}

void UIPrestige::Refresh(int prevPoints, int points) {
  constexpr float TweenTime = 0.4f;
  Tweens& tweens = App::Current().Part<Tweens>();
  tweens.Kill(this);
  const int from = std::max(1, PrestigeMap::GetLevel(prevPoints)), to = std::max(1, PrestigeMap::GetLevel(points));
  AudioManager::Instance()->UIFillSmall();
  if (from >= to) return ComputeFillBar(to - 1, points, TweenTime);
  TweenSequence sequence = tweens.Sequence(this);
  for (int level = from - 1; level < to - 1; ++level) {
    sequence.Call({this, [this, level, points] { ComputeFillBar(level, points, TweenTime); }});
    Utils::AppendIntervalCallback(sequence, 0.5f, {this, [this, level] {
                                                     TextLevel = level + 2;
                                                     Fill = 0.0f;
                                                   }});
  }
  sequence.Call({this, [this, to, points] {
                   Celebrate();
                   ComputeFillBar(to - 1, points, TweenTime);
                 }});
}

void UIPrestige::Celebrate() {
  AudioManager::Instance()->UIFlourishPop();
  ParticleLibrary::OneShotInstantiate(ParticleLibraryConsts::UI_PARTICLE_SYSTEM_SPARK_ID, ParticleSpawnPosition.Get());
  auto shrink = [this](float scale) { StarScale = scale; };
  App::Current()
      .Part<Tweens>()
      .To(
          this, [] { return 1.5f; }, shrink, 1, 0.5f)
      .Ease(Ease::InCubic);
}
