// Shows each reached prestige level: a banner, a crate, and what is in it. All of that is the player's already.
//
//   system.OnClosed.Add(this, &UIMainScrollView::ClearPrestigeUI);
//   system.Show(4, gems);  // the level that is displayed as 5; more may follow at once, and wait their turn
#pragma once

#include <memory>

#include "engine/object/event.h"

class PrestigeAnimationBinding;
class PrestigeLevelUpSceneContext;
class PrestigeLevelUpUIContext;
class UIMainScrollView;
class VehicleLibrary;
struct LevelPrizes;

class PrestigeLevelUpSystem : public Referable {
 public:
  explicit PrestigeLevelUpSystem(UIMainScrollView* mainScroll);  // none on the developers' bench, which has no menu
  ~PrestigeLevelUpSystem();

  // Once the views are bound: the crate and its camera are found through them.
  void Initialise(Ref<PrestigeAnimationBinding> animations, Ref<VehicleLibrary> vehicles);
  void Shutdown();
  void Show(int level, int gems);  // gems: what the player had before this level, as the counter shows it
  void OnBackPressed();            // while a level is shown

  PrestigeLevelUpSceneContext& SceneContext() const;
  PrestigeLevelUpUIContext& UIContext() const;

 private:
  struct Parts;
  const std::unique_ptr<Parts> _parts;

 public:
  Event<const LevelPrizes&>& OnPrizesEarnt;  // once for each level, inside Show
  Event<>& OnClosed;
};
