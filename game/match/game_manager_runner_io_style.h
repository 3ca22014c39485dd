// Match mode of the open room, online or offline with bots only.
#pragma once

#include "engine/time/routine.h"
#include "game/match/game_manager_runner.h"

class GameManagerRunnerIOStyle final : public GameManagerRunner {
 public:
  using GameManagerRunner::GameManagerRunner;

  void StartGame() override;
  void CurrentPlayerDeath(Car& car, float delay, DamageContext damageContext) override;
  void UnlockHiddenVehicle(Car& car, const std::string& unlockedVehicleName, SceneObject* unlockAnimationGO) override;
  void HandleForceLeave() override;
  void HandleSwitchedToSinglePlayer() override;
  void HandleMasterClientSwitched() override;

 private:
  Routine FillRoomWithBots();
  int PayOut(const Car& car, DamageContext context);  // returns the coins
};
