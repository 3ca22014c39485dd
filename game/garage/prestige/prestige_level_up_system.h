// Shows each reached prestige level: a banner, a crate, and its prizes, which the player has already received.
//
//   system.OnClosed.Add(this, &UIMainScrollView::ClearPrestigeUI);
//   system.Show(4, gems);  // displayed as level 5; further calls are queued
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
  explicit PrestigeLevelUpSystem(UIMainScrollView* mainScroll);  // null on the developers' bench, which has no menu
  ~PrestigeLevelUpSystem();

  // Call it after the views are bound, since it gets the crate and its camera from them.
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
