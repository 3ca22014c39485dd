// Shows each reached prestige level: a banner, a crate, and what is in it.
#pragma once

#include "engine/object/event.h"
#include "game/ui_framework/context.h"

class UIMainScrollView;
struct LevelPrizes;

class PrestigeLevelUpSceneContext : public UIContext {};  // of the crate and its camera
class PrestigeLevelUpUIContext : public UIContext {};

class PrestigeLevelUpSystem : public Referable {
 public:
  // mainScroll: none on the developers' bench, which has no menu.
  explicit PrestigeLevelUpSystem(UIMainScrollView* mainScroll) : _mainScroll(mainScroll) {}
  void Initialise() {}
  void Shutdown() {}
  void Show(int /*level*/, int /*gems*/) {
    OnClosed();
  }  // gems: what the player had before this level, as the counter shows it
  Event<const LevelPrizes&> OnPrizesEarnt;
  Event<> OnClosed;
  PrestigeLevelUpSceneContext& SceneContext() { return _sceneContext; }
  PrestigeLevelUpUIContext& UIContext() { return _uiContext; }

 private:
  [[maybe_unused]] UIMainScrollView* _mainScroll;
  PrestigeLevelUpSceneContext _sceneContext;
  PrestigeLevelUpUIContext _uiContext;
};
