#include "game/garage/prestige/prestige_level_up_system.h"

#include "game/garage/prestige/prestige_animation_binding.h"
#include "game/garage/prestige/prestige_level_up_logic.h"
#include "game/garage/prestige/prestige_level_up_main_screen_view.h"
#include "game/garage/prestige/prestige_level_up_queue.h"
#include "game/garage/prestige/prestige_level_up_scene.h"
#include "game/garage/prestige/prestige_level_up_ui.h"
#include "game/library/vehicle_library.h"

struct PrestigeLevelUpSystem::Parts {
  explicit Parts(UIMainScrollView* mainScroll) : mainView(mainScroll) {}

  PrestigeLevelUpSceneContext sceneContext;
  PrestigeLevelUpUIContext uiContext;
  PrestigeLevelUpSceneView sceneView{sceneContext};
  PrestigeLevelUpUIView uiView{uiContext};
  PrestigeLevelUpMainScreenView mainView;
  PrestigeLevelUpQueue queue;
  PrestigeLevelUpLogic logic{queue, {sceneView, uiView, mainView}};
};

PrestigeLevelUpSystem::PrestigeLevelUpSystem(UIMainScrollView* mainScroll)
    : _parts(std::make_unique<Parts>(mainScroll)),
      OnPrizesEarnt(_parts->queue.OnPrizesEarnt),
      OnClosed(_parts->logic.OnClosed) {}
PrestigeLevelUpSystem::~PrestigeLevelUpSystem() = default;

void PrestigeLevelUpSystem::Initialise(Ref<PrestigeAnimationBinding> animations, Ref<VehicleLibrary> vehicles) {
  _parts->sceneView.Initialise(animations);
  _parts->uiView.Initialise(animations);
  _parts->logic.Initialise(std::move(animations), std::move(vehicles));
}

void PrestigeLevelUpSystem::Shutdown() {
  _parts->sceneView.Shutdown();
  _parts->uiView.Shutdown();
  _parts->logic.Shutdown();
}

void PrestigeLevelUpSystem::Show(int level, int gems) { _parts->logic.Add(level, gems); }

void PrestigeLevelUpSystem::OnBackPressed() { _parts->uiView.OnBackPressed(); }

PrestigeLevelUpSceneContext& PrestigeLevelUpSystem::SceneContext() const { return _parts->sceneContext; }
PrestigeLevelUpUIContext& PrestigeLevelUpSystem::UIContext() const { return _parts->uiContext; }
