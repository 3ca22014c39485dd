// The end of a life: what it brought, and the way back to the menu.
#include <algorithm>

#include "engine/render/camera.h"
#include "engine/time/tween.h"
#include "game/core/frame_task_runner.h"
#include "game/core/game_settings.h"
#include "game/core/utils.h"
#include "game/effects/audio_manager.h"
#include "game/effects/blob_shadows.h"
#include "game/effects/camera_tracker.h"
#include "game/effects/highlight_recorder.h"
#include "game/match/game_manager_sections.h"
#include "game/menu/ui_main_menu_binding.h"
#include "game/profile/player_persistent_state.h"
#include "game/vehicles/car.h"
#include "game/vehicles/vehicle_controller.h"

void GameManager::OnVehicleDestroyed(Car& vehicle, DamageContext damageContext) {
  const bool isPlayers = IsDrivenByPlayer(vehicle);
  if (isPlayers && &vehicle == _currentPlayerCar.Get()) {
    _currentPlayerCar = nullptr;
    if (!HasUnlockHiddenVehicle()) return SceneRunner().CurrentPlayerDeath(vehicle, 1, damageContext);
    const std::string unlocked = std::exchange(_unlockedHiddenVehicle, "");
    SceneRunner().UnlockHiddenVehicle(vehicle, unlocked, _unlockedAnimationGO.Get());
  } else if (dynamic_cast<IAICar*>(&vehicle.Implementation())) {
    SceneRunner().EnemyDeath(vehicle, damageContext);
  }
}

void GameManager::ForceDestroyCurrentVehicleIfDestroyedRemotely(Car& destroyedVehicle) {
  if (&destroyedVehicle == _currentPlayerCar.Get()) OnVehicleDestroyed(destroyedVehicle, DamageContext::None);
}

bool GameManager::HasUnlockHiddenVehicle() const { return !_unlockedHiddenVehicle.empty(); }

void GameManager::UnlockHiddenVehicle(const std::string& carName, SceneObject* unlockedAnimationGO) {
  _unlockedHiddenVehicle = carName;
  _unlockedAnimationGO = unlockedAnimationGO;
  if (_currentPlayerCar) _currentPlayerCar->ForceKill();
}

void GameManager::DeathTimeScaleEffect() {
  Tweens& tweens = GetApp().Part<Tweens>();
  auto timeScale = [] { return App::Current().clock.TimeScale(); };
  auto setTimeScale = [](float scale) { App::Current().clock.SetTimeScale(scale); };
  tweens.To(timeScale, setTimeScale, 0.1f, 0.5f).Ease(Ease::OutExpo).Delay(0.125f).Unscaled().OnComplete(this, [] {
    App::Current().clock.SetTimeScale(1);
  });
  CameraTracker* tracker = _tracker.Get();
  if (!tracker) return;
  auto shake = [tracker] { return tracker->ShakeOffset; };
  auto setShake = [tracker](float offset) { tracker->ShakeOffset = offset; };
  tweens.To(tracker, shake, setShake, 2, 0.125f).Ease(Ease::OutFlash, {4, 1}).Unscaled().OnComplete(tracker, [tracker] {
    tracker->ShakeOffset = 0;
  });
}

int GameManager::ScoreToCoin(int score) const {
  const auto& tiers = GameSettings::Instance()->CoinRewardTiers();
  const int last = tiers.back();
  const auto reached = std::count_if(tiers.begin(), tiers.end(), [&](int tier) { return tier <= score; });
  const int coins = static_cast<int>(reached) + std::max(0, score - last);
  return PlayerPersistentState::Load().CoinDoublerBought() ? 2 * coins : coins;
}

void GameManager::RunEndAnimation(ScoreIndicator*, int score, std::function<void()> onComplete, bool) {
  const auto& timers = GameSettings::Instance()->EndScreenTimers();
  const float seconds = score == 0 ? 1 : timers.at(0) + timers.at(1) + timers.at(2);
  GetApp().Part<Tweens>().Sequence(this).Interval(seconds).Call(this, std::move(onComplete)).Unscaled();
}

void GameManager::MoveScoreToFinalPosition(bool, int) {}

void GameManager::OnEnd(bool disconnect, bool leaveRoom) {
  _isPlayerInGame = false;
  PowerupsCollected = 0;
  auto leave = [this, disconnect, leaveRoom] {
    if (disconnect && Client().IsConnected()) {
      SetMasterClientToNextPlayer();
      Client().SendNow();
      Client().Disconnect();
    } else if (leaveRoom && !disconnect) {
      Client().SendNow();
      Client().Leave();
    }
  };
  GetApp().Part<Tweens>().Sequence(this).Interval(GameSettings::Instance()->LeaveGameDelay()).Call(this, leave);
  FrameTaskRunner::ClearGroup(TASKGROUP_SPAWNERS);
  _isSpawning = false;
  SceneRunner().OnEnd();
  UIMainMenuBinding::lastMatchInfo->isMultiplayer = !SinglePlayerMode();
}

void GameManager::ReturnToMainMenu(MenuTrigger trigger) {
  SetMapProperties::Clear();
  RenderBlobShadows::Clear();
  UI()->StateMachine().Fire(trigger);
  if (_tracker) _tracker->EnableCamera(false);
  if (auto audio = AudioManager::Instance()) audio->LeaveRoom();
  RunLevelLoadLogic();
}

void GameManager::StartHighlightRecorder() {
  if (_highlightRecorder) _highlightRecorder->Record();
}

void GameManager::StopHighlightRecorder() {
  if (_highlightRecorder) _highlightRecorder->Stop();
}
