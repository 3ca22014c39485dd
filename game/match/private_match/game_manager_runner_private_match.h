// Match mode of a private room: the same six drivers from start to end. Destroyed vehicles respawn.
#pragma once

#include "engine/time/routine.h"
#include "game/match/game_manager_runner.h"
#include "game/match/private_match/private_game_room.h"

class GameManagerRunnerPrivateMatch final : public GameManagerRunner {
 public:
  using GameManagerRunner::GameManagerRunner;

  void InitialiseGame() override;
  void StartGame() override;
  void OnEnd() override;
  void OnPlayerSpawned(Car& vehicle) override;
  void OnAISpawned(Car& vehicle) override;
  void EnemyDeath(Car& vehicle, DamageContext damageContext) override;
  void CurrentPlayerDeath(Car& car, float delay, DamageContext damageContext) override;
  void UnlockHiddenVehicle(Car& car, const std::string& unlockedVehicleName, SceneObject* unlockAnimationGO) override;
  void HandleForceLeave() override;
  void HandleMasterClientSwitched() override;
  void OnUpdateCrown() override;

  void OnFinishGame();        // the room is back in its lobby
  void OnDisconnectInGame();  // the connection broke
  // forceDisconnected: there is no room any more.
  void LeaveToMainMenu(bool forceDisconnected);

 private:
  bool SpawnMapCrowns() const override;
  bool MissionsAreActive() const override { return false; }
  bool ShowPauseMenuAtStart() const override { return false; }

  Ref<PrivateGameRoom> Room() const { return PrivateGameRoom::Current(); }
  void HoldUntilStart(Car& car);
  void SetupCar(Car& car);
  Routine SetupBots();
  Routine SpawnBotCar(int slot, bool randomPosition);
  void OnVehicleRespawn(int slot);
  void ProcessCurrentPlayerDeath();
  void ResetScore(int slot);
  int CrownLeader() const;

  bool _gameStarted = false;
  bool _leftGame = false;
  bool _isJustWrecked = false;  // the player, whose respawn is not scheduled yet
};
