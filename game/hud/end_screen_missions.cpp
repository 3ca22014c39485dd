// Shows the missions completed in this life. Their rewards were paid on completion.
#include "engine/object/app.h"
#include "engine/ui/sprite.h"
#include "game/core/utils.h"
#include "game/effects/audio_manager.h"
#include "game/effects/particle_library.h"
#include "game/hud/ui_end_screen.h"
#include "game/match/game_manager.h"
#include "game/menu/ui_main_menu_binding.h"
#include "game/menu/ui_mission_element.h"
#include "game/profile/mission_runner.h"
#include "game/profile/player_persistent_state.h"

int UIEndScreen::MissionRewards() const {
  int rewards = 0;
  for (const ActiveMission& mission : ParentBinding().GameManager->MissionRunner().MissionList()) {
    if (mission.queuedMission->done) rewards += mission.queuedMission->Reward();
  }
  return rewards;
}

Routine UIEndScreen::RunMissionUpdate() {
  // Copies the list, since the next life may begin while this routine waits.
  for (const ActiveMission& mission : std::vector(ParentBinding().GameManager->MissionRunner().MissionList())) {
    if (mission.queuedMission->done) {
      AudioManager::Instance()->UIFlourishSmall();
      UIMissionElement& row = MissionList.Add(std::make_shared<UIMissionElement>());
      row.SetVisibleState(UIMissionElement::Visibility::Reward);
      row.TextDescription = mission.queuedMission->GetDescription();
      row.TextReward = mission.queuedMission->Reward();
      row.Icon = mission.missionDef->GetIcon();
      if (_totalReward > 0) VisibleMission = true;  // the player may have collected it already
    }
    co_await Seconds(0.25);
  }
  if (PlayerState().AllowNotifications()) PlayerState().QueueMissionNotification();
  if (MissionList.Count() == 0) {
    RunAdaptable();
  } else if (ParentBinding().AutoPlay()) {
    Utils::After(1, this, &UIEndScreen::OnPressedMissions);
  }
}

void UIEndScreen::OnPressedMissions() {
  if (_totalReward == 0) return;
  const int reward = std::exchange(_totalReward, 0), coins = PlayerState().Coins();
  StreamCoins(reward);
  VisibleMission = false;
  _hurries = false;  // an early press was not meant for what follows the card
  ShowEarnedCoins(reward);
  Utils::After(1.25f, this, [this, reward, coins] {
    ShowEarnedCoins({});
    ParticleLibrary::OneShotInstantiate(ParticleLibraryConsts::UI_PARTICLE_SYSTEM_SPARK_ID, PositionCoinsEnd.Get());
    CountCoins(coins - reward, {this, &UIEndScreen::RunAdaptable});
  });
}
