#include "game/match/tutorial_manager_runner.h"

#include "engine/content/template.h"
#include "engine/object/world.h"
#include "engine/physics/rigid_body.h"
#include "engine/render/world_text.h"
#include "engine/time/tween.h"
#include "game/core/drag_touch_detector.h"
#include "game/core/frame_task_runner.h"
#include "game/core/object_tracker.h"
#include "game/core/string_library.h"
#include "game/core/utils.h"
#include "game/effects/audio_manager.h"
#include "game/effects/camera_tracker.h"
#include "game/hud/score_indicator.h"
#include "game/match/barrel_manager.h"
#include "game/match/coin_drop_manager.h"
#include "game/match/coin_manager.h"
#include "game/match/game_manager_sections.h"
#include "game/match/tutorial_radar.h"
#include "game/match/tutorial_scene_events.h"
#include "game/menu/ui_main_menu_binding.h"
#include "game/powerups/powerup_manager.h"
#include "game/profile/analytics_tracker_new.h"
#include "game/profile/player_persistent_state.h"
#include "game/vehicles/ai/ai_collection.h"
#include "game/vehicles/player_car.h"

namespace {

// Of the tweens of the game's time, and of the one that waits for the player to fire.
constexpr const char *TWEENID_DAMAGE = "td1", *TWEENID_SLOWTIME = "st1", *TWEENID_REVERT_TIME = "rt1";
constexpr const char* SHOW_SHOOT_INDICATOR = "ssi";

// Groups of crowns; the first ones are those of the lesson, one after the other.
constexpr int DemoCrowns = 4, FreePlayCrowns = 5;
constexpr int LessonBox = 0, FreePlayBoxes = 1;

Tweens& Timers() { return App::Current().Part<Tweens>(); }

Tween ScaleTime(float scale, float seconds, Ease ease, const char* id) {
  auto present = [] { return App::Current().clock.TimeScale(); };
  auto set = [](float value) { App::Current().clock.SetTimeScale(value); };
  return Timers().To(present, set, scale, seconds).Ease(ease).Unscaled().Id(id);
}

void ClearTimeTweens() {
  for (const char* id : {TWEENID_DAMAGE, TWEENID_SLOWTIME, TWEENID_REVERT_TIME}) Timers().Kill(id);
}

void Remove(Ref<SceneObject>& object) {
  Destroy(object.Get());
  object = nullptr;
}

void Weaken(Car& bot) {
  const auto settings = TutorialSettings::Instance();
  bot.SetBaseHealth(settings->TrainingMissionBotHealth());
  bot.SetHealth(settings->TrainingMissionBotHealth());
  bot.SetMaxVelocityMultipler(settings->TrainingMissionSpeedMultipler());
}

Value::Array SpawnData(VehicleController driver, int slotIndex, const std::string& name) {
  return {true, false, PlayerPersistentState::Load().GetPlayerInfo("", driver, 0, 0, slotIndex, 255), name};
}

}  // namespace

TutorialManagerRunner::TutorialManagerRunner(GameManager& manager) : _manager(manager) {
  auto report = [] {
    App::Current().log.Info("Experiment F");
    AnalyticsTrackerNew::Instance().AddExperimentF();
  };
  FrameTaskRunner::RunDelayed(report, 1, this);
}

UIMainMenuBinding& TutorialManagerRunner::UI() const { return *_manager.UI(); }

TutorialSceneEvents& TutorialManagerRunner::Events() {
  if (!_events) _events = App::Current().Objects().FindFirst<TutorialSceneEvents>();
  return *_events;
}

// ---- The match begins.

void TutorialManagerRunner::OnStart() {
  PlayerPersistentState& state = PlayerPersistentState::Load();
  state.showedWelcomePopup = state.showedTrainingPopup = false;
}

void TutorialManagerRunner::OnWillJoinRoom() {
  Events().TitleAnimation().SetActive(true);
  UI().ToggleSinglePlayerMode(true);
  UI().Tutorial.HidePopups();
  Watch(true);
  PlayerPersistentState::Load().selectedVehicle = Settings().TutorialCarName();
  _manager.PrepareSpawnVehicleDefinition();
}

void TutorialManagerRunner::InitialiseGame() {
  if (!Client().IsMaster()) return;
  App::Current().log.Info("I've started the room as MASTER CLIENT.");
  _manager.BarrelManager()->InitRoomState();
  _manager.CrownManager()->ClearAll(false);
  _manager.PowerUpManager()->ClearAll(false);
}

void TutorialManagerRunner::StartGame() {
  AnalyticsTrackerNew::Instance().StartTutorial();
  _manager.autoShowPowerupButton = false;
  _manager.SpawnPlayer(*_manager.CarToSpawn(), -1, true);
  UI().Game.PauseMenu.SetVisible(false);
  PlayerPersistentState::Load().showedTrainingPopup = true;
  const float pan = Settings().IntroCameraPanAmount();
  CameraTracker& camera = *_manager.Tracker();
  camera.EnableCamera(true);
  camera.Centre();
  camera.CentreOnTarget(Events().StartSpawnposition().Position() + Vector3{pan, 0, pan});
}

void TutorialManagerRunner::OnPlayerSpawned(Car& vehicle) {
  CoinDropManager::ClearAll();
  _playerCar = dynamic_cast<PlayerCar*>(&vehicle.Implementation());
  _playerCar->onSteered = {this, &TutorialManagerRunner::OnPressedSteer};
  _playerCar->onPointScored = {this, [](KillType, int) { AnalyticsTrackerNew::Instance().AddVehicleKillTutorial(); }};
  _playerCar->onDamage = {this, [this](DamageContext) { OnDamage(); }};
  _playerCar->onPowerupUsed = {this, [this](PowerupType, int) { OnPowerupUsed(); }};
  _playerCar->onCollectedPowerup = {this, [this](PowerupType) { OnCollectedPowerup(); }};
  _playerCar->onCollectedCoin = {this, &TutorialManagerRunner::OnCollectedTrophy};
  if (ScoreIndicator* indicator = _playerCar->ScoreIndicator()) {
    indicator->SetVisibleLifeBar(_wasDamaged);
    indicator->SetVisibleUserName(false);
  }
  vehicle.CoinAIWeight = 255;
  _radar = Instantiate(Settings().Radar(), &vehicle.GetObject()).Find<BaseRadar>();
  Events().OnPlayerCarSpawned(vehicle);
  if (auto* drags = Events().GetObject().Find<DragTouchDetector>()) {
    drags->OnDragDetected.Set({this, &TutorialManagerRunner::OnDragDetected});
    drags->SetEnabled(true);
  }

  switch (_state) {
    case State::Intro:
      if (auto audio = AudioManager::Instance()) audio->HideMenu();
      vehicle.SetPhysicsSimulate(false);
      _playerCar->SetIsSteerable(false);
      UI().Game.SetVisible(false);
      _manager.Tracker()->SetTarget(nullptr);
      break;
    case State::ControlDemo:
      vehicle.SetMaxVelocityMultipler(Settings().StartSpeedMultipler());
      ResetTrophies();
      break;
    case State::Controls:
    case State::CollectMoreTrophies:
      ResetTrophies();
      break;
    case State::CollectedTrophyFreezing:
    case State::CollectedTrophy:
      _state = State::Controls;
      ResetTrophies();
      OnCollectedTrophy();
      break;
    case State::CollectingPowerup:
      LookFor(std::make_unique<PowerUpTargetFinder>());
      break;
    case State::CollectPowerup:
      vehicle.GotPowerup(PowerupType::Turret, false);
      QueueFirePrompt();
      break;
    case State::PowerupUsed:
      HoldPlayer();
      break;
    case State::CollectedPowerup:
      break;
    case State::WarmupGame:
      App::Current().log.Info("This should only happen in testing");
      _manager.PowerUpManager()->SpawnGroup(FreePlayBoxes, true);
      BeginFreePlay();
  }
}

// ---- To steer.

void TutorialManagerRunner::RunTitleAnimation() {
  CameraTracker& camera = *_manager.Tracker();
  const Vector3 start = Events().StartSpawnposition().Position();
  if (_state == State::Intro) {
    Timers()
        .Move(camera.GetTransform(), start + camera.offset, Settings().IntroTweenTime())
        .Ease(Ease::InOutQuad)
        .OnComplete(this, &TutorialManagerRunner::ShowIntro);
  } else {
    camera.CentreOnTarget(start);
    FollowPlayer();
  }
}

void TutorialManagerRunner::ShowIntro() { UI().Tutorial.ShowPopupIntro({this, &TutorialManagerRunner::BeginSteering}); }

void TutorialManagerRunner::BeginSteering() {
  SetState(State::ControlDemo);
  ReleasePlayer();
  _playerCar->SetIsSteerable(false);
  _steeringLocked = true;
  auto unlock = [this] {
    _steeringLocked = false;
    if (_playerCar) _playerCar->SetIsSteerable(true);
  };
  Utils::RunDelayedAction(this, Callback<>(this, unlock), Settings().SecondsUntilPlayerCanSteer());
  AnalyticsTrackerNew::Instance().AddTutorialStart();
  LookFor(std::make_unique<CrownTargetFinder>());
  _manager.CrownManager()->SpawnAndSetGroup(_crownsCollected);
}

void TutorialManagerRunner::OnPressedSteer() {
  if (_state == State::ControlDemo && !_steeringLocked) {
    _playerCar->Vehicle().SetMaxVelocityMultipler(1);
    _state = State::Controls;
  } else if (_state == State::CollectedPowerup) {
    BeginFreePlay();
  }
}

// ---- To take crowns.

void TutorialManagerRunner::ResetTrophies() {
  LookFor(std::make_unique<CrownTargetFinder>());
  _crownsCollected = 0;
  _manager.CrownManager()->ClearAll(false);
  _manager.CrownManager()->SpawnAndSetGroup(0);
}

void TutorialManagerRunner::OnCollectedTrophy() {
  ++_crownsCollected;
  if (_state == State::ControlDemo || _state == State::Controls) {
    ShowFirstCrown();
  } else if (_state != State::CollectMoreTrophies) {
    return;
  }
  if (_crownsCollected < Settings().AmountOfTrophiesNeeded()) {
    return _manager.CrownManager()->SpawnAndSetGroup(_crownsCollected);
  }
  _manager.PowerUpManager()->SpawnGroup(LessonBox, false);
  LookFor(std::make_unique<PowerUpTargetFinder>());
  _state = State::CollectingPowerup;
  AnalyticsTrackerNew::Instance().AddTutorialCrowns();
}

// The world nearly stands still, so that the player sees where his crowns are counted.
void TutorialManagerRunner::ShowFirstCrown() {
  SetState(State::CollectedTrophyFreezing);
  _playerCar->Vehicle().SetMaxVelocityMultipler(1);  // he may have rolled into it
  Watch(true);
  if (auto audio = AudioManager::Instance()) audio->UIFlourishSparkle();
  ClearTimeTweens();
  ScaleTime(0.1f, 0.5f, Ease::OutExpo, TWEENID_SLOWTIME);
  auto goOn = [this] {
    RevertTime();
    Watch(false);
  };
  auto point = [this] {
    if (_playerCar) PointToScore(_playerScorePointer, Settings().PlayerScoreIndicator(), _playerCar->Vehicle());
  };
  Timers().Sequence(TWEENID_SLOWTIME).Interval(Settings().TrophySlowMotionTime()).Call(this, goOn).Unscaled();
  Timers().Sequence(this).Interval(Settings().ScoreIndicatorDelay()).Call(this, point).Unscaled();
  _state = State::CollectMoreTrophies;
}

// ---- To fire.

void TutorialManagerRunner::OnCollectedPowerup() {
  if (_state == State::WarmupGame) ++_manager.PowerupsCollected;
  if (_state != State::CollectingPowerup) return;
  AnalyticsTrackerNew::Instance().AddTutorialPowerUp();
  Remove(_playerScorePointer);
  UI().Game.VisibleSteerControls = false;
  if (_radar) Destroy(_radar->GetObject());
  if (auto audio = AudioManager::Instance()) {
    audio->PauseEngines();
    audio->PlaySound("UITutorialAdvance");
  }
  SlowTime({this, &TutorialManagerRunner::QueueFirePrompt}, 0.5f);
  SetState(State::CollectPowerup);
}

void TutorialManagerRunner::QueueFirePrompt() {
  auto showButton = [this] {
    UI().Game.SetVisiblePowerUpButton(true);
    UI().Game.SetVisiblePowerUpState(0);
  };
  auto prompt = [this] {
    if (!_playerCar) return;
    Transform& car = _playerCar->VehicleTransform();
    const Vector3 hood = car.TransformPoint(_playerCar->Vehicle().GetAttachPoint("hood")) - car.Position();
    _firePointer = Instantiate(Settings().ShootCannonIndicator());
    _firePointer->Find<ObjectTracker>()->Init(&car, hood);
    _playerCar->AnimatePowerupButton();
  };
  Timers().Kill(SHOW_SHOOT_INDICATOR);
  Timers()
      .Sequence(SHOW_SHOOT_INDICATOR)
      .Interval(1)
      .Call(this, showButton)
      .Interval(Settings().TimeToShowPowerUpIndicator())
      .Call(this, prompt)
      .Unscaled();
}

void TutorialManagerRunner::OnPowerupUsed() {
  if (_state != State::CollectPowerup) return;
  Timers().Kill(SHOW_SHOOT_INDICATOR);
  Remove(_firePointer);
  _manager.PowerUpManager()->SpawnGroup(FreePlayBoxes, true);
  _manager.autoShowPowerupButton = true;
  UI().Game.VisibleSteerControls = PlayerPersistentState::Load().buttonControls;
  FrameTaskRunner::RunOnce(RunEnemyDemo(), this);
  RevertTime();
  SetState(State::PowerupUsed);
  if (auto audio = AudioManager::Instance()) audio->UnpauseEngines();
}

// ---- To beware of others: one of them takes crowns before the player's eyes.

Routine TutorialManagerRunner::RunEnemyDemo() {
  constexpr float ShotTime = 2, HoldTime = 0.5f, FlightTime = 2;
  const TutorialSettings& settings = Settings();
  CameraTracker& camera = *_manager.Tracker();
  _manager.CrownManager()->SpawnAndSetGroup(DemoCrowns);
  AnalyticsTrackerNew::Instance().AddTutorialFinish();
  co_await Seconds(ShotTime);
  if (_playerCar) HoldPlayer();
  co_await Seconds(HoldTime + settings.SequenceTime(0));
  SpawnDemoEnemy();
  co_await Seconds(settings.SequenceTime(1));
  camera.SetTarget(nullptr);
  const Vector3 place = Events().DemoEnemyCameraPoint().Position() + camera.offset;
  Timers().Move(camera.GetTransform(), place, FlightTime).Ease(Ease::InOutQuad);
  co_await Seconds(FlightTime);
  if (_demoEnemy) _demoEnemy->SetMaxVelocityMultipler(settings.TrainingMissionSpeedMultipler());
  co_await Seconds(settings.SequenceTime(2));
  if (_demoEnemy) {
    _demoEnemy->SetMaxVelocityMultipler(0);
    PointToScore(_enemyScorePointer, settings.EnemyScoreIndicator(), *_demoEnemy);
  }
  if (auto audio = AudioManager::Instance()) audio->UIFlourishSparkle();
  co_await Seconds(settings.SequenceTime(3));
  Remove(_enemyScorePointer);
  if (_playerCar) camera.SetTarget(&_playerCar->VehicleTransform());
  co_await Seconds(settings.SequenceTime(4));
  _manager.showKingOfHill = true;
  co_await Seconds(settings.SequenceTime(5));
  auto goOn = [this] {
    SetState(State::CollectedPowerup);
    ReleasePlayer();
    _playerCar->Vehicle().RigidBody().SetVelocity(_velocity);
    _playerCar->Vehicle().RigidBody().SetSpin(_spin);
    AnalyticsTrackerNew::Instance().AddStartFreePlay();
  };
  UI().Tutorial.ShowPopupCrownInfo({this, goOn});
}

void TutorialManagerRunner::SpawnDemoEnemy() {
  const Transform& place = Events().DemoBotSpawnPoint();
  _demoEnemy = _manager.SpawnCar(place.Position(), place.Forward(), Settings().EnemyDemoCarName(),
                                 SpawnData(VehicleController::Demo, -1, ""), CarRarity::Common);
  if (!_demoEnemy) return;
  Weaken(*_demoEnemy);
  _demoEnemy->SetMaxVelocityMultipler(0);
  if (ScoreIndicator* indicator = _demoEnemy->Implementation().ScoreIndicator()) indicator->DoIndicatorPunch();
}

// ---- To play.

void TutorialManagerRunner::BeginFreePlay() {
  SetState(State::WarmupGame);
  if (_demoEnemy) {
    _demoEnemy->SetImplementation(VehicleController::AI, false);
    Weaken(*_demoEnemy);
    auto& driver = dynamic_cast<AbstractVehicleController&>(_demoEnemy->Implementation());
    driver.ShowUserName(StringLibrary::FormatString("bot_label", StringLibrary::GetString("demo_car_name")));
    PointToScore(_enemyScorePointer, Settings().EnemyScoreIndicator(), *_demoEnemy);
  }
  auto fillArena = [this] {
    _maxTutorialBotPlayers = Settings().TrainingMissionMaxBots() + 1;
    Events().BotSpawnPoints().SetActive(true);
    _manager.RefreshActiveSpawnPoints();
    _manager.BeginSpawningBots();
  };
  Utils::RunDelayedAction(this, Callback<>(this, fillArena), 1);
  _manager.CrownManager()->ClearAll(true);
  _manager.CrownManager()->SpawnInitialCrowns(FreePlayCrowns);
  Car& car = _playerCar->Vehicle();
  car.SetMaxVelocityMultipler(1);
  if (car.HasPowerup()) UI().Game.SetVisiblePowerUpButton(true);
}

void TutorialManagerRunner::OnAISpawned(Car& vehicle) { Weaken(vehicle); }

void TutorialManagerRunner::EnemyDeath(Car&, DamageContext) { Remove(_enemyScorePointer); }

void TutorialManagerRunner::OnUpdateCrown() { _manager.UpdateCrownHighestScore(); }

const VehicleLibrary::Definition& TutorialManagerRunner::RandomCar() {
  return *Utils::RandomElement(_manager.VehicleLibrary()->AvailableDefinitionsForTutorial());
}

Value::Array TutorialManagerRunner::GetAISpawnParameters(bool, int slotIndex, const std::string& botName, uint8_t) {
  return SpawnData(VehicleController::AI, slotIndex, botName);
}

const Template* TutorialManagerRunner::AILibrary() { return AICollection::Instance()->AILibraries().at(0).Get(); }

// ---- The player's car is destroyed.

void TutorialManagerRunner::CurrentPlayerDeath(Car& car, float, DamageContext damageContext) {
  if (auto* drags = Events().GetObject().Find<DragTouchDetector>()) drags->SetEnabled(false);
  _playerCar = nullptr;
  if (_radar) Destroy(_radar->GetObject());
  ClearTimeTweens();
  _manager.DeathTimeScaleEffect();
  if (_state == State::WarmupGame) {
    FinishTutorial(car, damageContext);
  } else {
    Watch(_state == State::PowerupUsed);
    _manager.RespawnPlayer();
  }
  Remove(_playerScorePointer);
  Remove(_firePointer);
}

void TutorialManagerRunner::FinishTutorial(Car& car, DamageContext damageContext) {
  PlayerPersistentState& state = PlayerPersistentState::Load();
  if (state.adaptableSectionTutorialProgress == AdaptableSectionTutorialProgress::Start) {
    state.adaptableSectionTutorialProgress = AdaptableSectionTutorialProgress::FirstMatchFinished;
  }
  const int score = car.Score(), coins = _manager.ScoreToCoin(score), prevAmountOfCoins = state.Coins();
  AnalyticsTrackerNew::Instance().AddEndTutoial(damageContext, coins);
  state.SetCoins(prevAmountOfCoins + coins);
  state.completeTutorial = true;
  PlayerPersistentState::Save();
  if (auto audio = AudioManager::Instance()) audio->StopSkid(car.GetTransform());
  _manager.QueuedMapName = "Desert";
  Events().ClearIndicators();

  // Another level, with another mode, may be there by then.
  auto playOn = [&manager = _manager] {
    manager.UI()->VisibleFade = true;
    auto toMenu = [&manager] { manager.ReturnToMainMenu(MenuTrigger::GoMain); };
    Utils::RunDelayedAction(manager.UI(), Callback<>(&manager, toMenu), 0.25f);
  };
  auto showEndScreen = [&manager = _manager, prevAmountOfCoins, score, playOn] {
    manager.OnEnd(false, true);
    UIMainMenuBinding& screens = *manager.UI();
    screens.MainScrollView.NeedRefreshAdaptableSection = true;
    screens.MainScrollView.LockScrolling = false;
    screens.Tutorial.VisibleTutorialElement = false;
    if (auto audio = AudioManager::Instance()) audio->PlaySound("UIFlourish");
    screens.Game.EndScreen.Show(false, prevAmountOfCoins, score, playOn, [] {});
  };
  _manager.RunEndAnimation(car.Implementation().ScoreIndicator(), score, showEndScreen, true);
}

// ---- What is seen.

void TutorialManagerRunner::SetState(State state) {
  _state = state;
  if (!CanShowNotification()) UI().Game.VisibleControlsNotification = false;
}

bool TutorialManagerRunner::CanShowNotification() const {
  return _state == State::Controls || _state == State::CollectMoreTrophies || _state == State::CollectingPowerup ||
         _state == State::WarmupGame;
}

void TutorialManagerRunner::OnDragDetected() {
  if (!CanShowNotification()) return;
  UI().Game.ShowControlsNotification();
  if (!std::exchange(_swipeMessageEventAdded, true)) AnalyticsTrackerNew::Instance().AddTutorialSwipeMessage();
}

// The first blow is felt in slow motion.
void TutorialManagerRunner::OnDamage() {
  if (ScoreIndicator* indicator = _playerCar ? _playerCar->ScoreIndicator() : nullptr) {
    indicator->SetVisibleLifeBar(true);
    indicator->SetVisibleScore(true);
  }
  const bool isTimeBusy = Timers().IsRunning(TWEENID_SLOWTIME) || Timers().IsRunning(TWEENID_REVERT_TIME);
  if (std::exchange(_wasDamaged, true) || isTimeBusy) return;
  ScaleTime(0.1f, 0.5f, Ease::OutExpo, TWEENID_DAMAGE).OnComplete(this, [] { App::Current().clock.SetTimeScale(1); });
}

void TutorialManagerRunner::Watch(bool watches) {
  UI().Tutorial.VisibleWideScreen = watches;
  auto audio = AudioManager::Instance();
  if (!audio) return;
  watches ? audio->PauseEngines() : audio->UnpauseEngines();
}

void TutorialManagerRunner::FollowPlayer() {
  if (!UI().StateMachine().IsIn(UIMainMenuBinding::States::Game)) UI().StateMachine().Fire(MenuTrigger::Go);
  _manager.Tracker()->SetTarget(&_playerCar->VehicleTransform());
  Watch(false);
}

void TutorialManagerRunner::HoldPlayer() {
  Ref<Car> car = _playerCar->Vehicle();
  _velocity = car->RigidBody().Velocity();
  _spin = car->RigidBody().Spin();
  auto setSpeed = [car](float speed) { car->SetMaxVelocityMultipler(speed); };
  Timers()
      .To(
          car, [] { return 1.0f; }, setSpeed, 0, 0.5f)
      .Ease(Ease::OutExpo);
  _playerCar->SetIsSteerable(false);
  if (ScoreIndicator* indicator = _playerCar->ScoreIndicator()) indicator->SetVisible(false);
  UI().Game.SetVisible(false);
  Watch(true);
}

// He begins slowly, until he steers.
void TutorialManagerRunner::ReleasePlayer() {
  _playerCar->ResetInputState();
  _playerCar->SetIsSteerable(true);
  _playerCar->Vehicle().SetMaxVelocityMultipler(Settings().StartSpeedMultipler());
  if (ScoreIndicator* indicator = _playerCar->ScoreIndicator()) {
    indicator->SetVisible(true);
    indicator->SetVisibleLifeBar(_wasDamaged);
    indicator->SetVisibleUserName(false);
  }
  UI().Game.SetVisible(true);
  UI().Game.SetVisibleSteering(PlayerPersistentState::Load().buttonControls);
  FollowPlayer();
}

void TutorialManagerRunner::LookFor(std::unique_ptr<ITargetFinder> finder) {
  if (_radar) _radar->targetFinder = std::move(finder);
}

void TutorialManagerRunner::PointToScore(Ref<SceneObject>& pointer, const Template& original, const Car& car) {
  const ScoreIndicator* indicator = car.Implementation().ScoreIndicator();
  if (!indicator) return;
  Remove(pointer);
  pointer = Instantiate(original);
  pointer->Find<ObjectTracker>()->Init(&indicator->ScoreText()->GetTransform(), {});
}

// ---- The game's time.

void TutorialManagerRunner::SlowTime(const Callback<>& onComplete, float seconds) {
  ClearTimeTweens();
  ScaleTime(0, seconds, Ease::InOutQuad, TWEENID_SLOWTIME).OnComplete(onComplete);
}

void TutorialManagerRunner::RevertTime() {
  ClearTimeTweens();
  ScaleTime(1, 0.5f, Ease::InOutQuad, TWEENID_REVERT_TIME);
}
