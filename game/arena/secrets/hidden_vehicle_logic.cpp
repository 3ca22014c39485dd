#include "game/arena/secrets/hidden_vehicle_logic.h"

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/object/scene_object.h"
#include "engine/object/world.h"
#include "engine/physics/collider.h"
#include "game/arena/hazards/collapsing_area.h"
#include "game/arena/hazards/ram_area.h"
#include "game/arena/props/scene_rigidbody.h"
#include "game/arena/secrets/map_door.h"
#include "game/core/string_extensions.h"
#include "game/effects/audio_manager.h"
#include "game/effects/particle_library.h"
#include "game/match/game_manager.h"
#include "game/profile/player_persistent_state.h"
#include "game/vehicles/car.h"

REGISTER_TYPE(HiddenVehicleUnlock)
REGISTER_TYPE(HiddenVehicleLogicDesert)
REGISTER_TYPE(HiddenVehicleLogicTrigger)
REGISTER_TYPE(HiddenVehicleLogicJungle)
REGISTER_TYPE(HiddenVehicleLogicNarrow)
REGISTER_TYPE(HiddenVehicleLogicVoxel)

// ---- Common to all.

void HiddenVehicleLogic::Describe(Description& d) { FIELDS(d, HiddenVehicleLogic, _carName, _unlockAnimationGO); }

const Car* HiddenVehicleLogic::PlayersCar() const {
  return _hiddenVehicleUnlock ? &_hiddenVehicleUnlock->Car() : nullptr;
}

bool HiddenVehicleLogic::IsSolvedBy(const Collider& other) const {
  const Car* car = PlayersCar();
  return !IsVehicleUnlocked && car && other.GetObject().FindUp<Car>() == car;
}

void HiddenVehicleLogic::Unlock() { _hiddenVehicleUnlock->UnlockHiddenVehicle(_carName, _unlockAnimationGO.Get()); }

Car& HiddenVehicleUnlock::Car() const { return *GetObject().Find<::Car>(); }

void HiddenVehicleUnlock::OnStart() {
  auto* logic = GetApp().Objects().FindFirst<HiddenVehicleLogic>();
  if (!logic) return;
  logic->SetHiddenVehicleUnlock(*this);
  logic->Reset();
  logic->IsVehicleUnlocked = PlayerPersistentState::Load().HasCollectVehicle(logic->CarName());
}

void HiddenVehicleUnlock::UnlockHiddenVehicle(const std::string& carName, SceneObject* unlockAnimationGO) {
  if (GameManager* manager = GameManager::Instance()) manager->UnlockHiddenVehicle(carName, unlockAnimationGO);
}

// ---- The desert.

void HiddenVehicleLogicDesert::Describe(Description& d) {
  using D = HiddenVehicleLogicDesert;
  HiddenVehicleLogic::Describe(d);
  FIELDS(d, D, _sphinxHeadNeeded, _vehicleName, _unlockEffect, _onReadyToUnlock, _onReset);
  d.Operation("AddCollisionSphinx", &D::AddCollisionSphinx);
}

void HiddenVehicleLogicDesert::Reset() {
  _sphinxDestroyed = 0;
  _readyToUnlock = false;
  _onReset();
}

void HiddenVehicleLogicDesert::AddCollisionSphinx(Car* car, SceneRigidbody* sceneRigidbody) {
  if (IsVehicleUnlocked || !car || car != PlayersCar() || !FastCompare(car->VehicleName, _vehicleName)) return;
  if (++_sphinxDestroyed != _sphinxHeadNeeded) return;
  _readyToUnlock = true;
  if (!_onReadyToUnlock.IsEmpty()) {
    _onReadyToUnlock();
    if (auto audio = AudioManager::Instance()) audio->PlaySound("UIHiddenUnlock");
  }
  const Vector3 place = sceneRigidbody->GetTransform().Position();
  if (_unlockEffect.IsSet()) ParticleLibrary::OneShotInstantiate(_unlockEffect.HashID(), place, 1, {}, false);
}

void HiddenVehicleLogicDesert::OnTriggerBegin(Collider& other) {
  if (!_readyToUnlock || !IsSolvedBy(other)) return;
  _readyToUnlock = false;
  Unlock();
}

// ---- A place to find.

void HiddenVehicleLogicTrigger::Describe(Description& d) {
  HiddenVehicleLogic::Describe(d);
  FIELDS(d, HiddenVehicleLogicTrigger, _destroyWhenUnlocked);
}

void HiddenVehicleLogicTrigger::OnTriggerBegin(Collider& other) {
  if (!_readyToUnlock) return;
  Car* car = other.GetObject().FindUp<Car>();
  if (_destroyWhenUnlocked && IsVehicleUnlocked && car) car->Perish(DamageContext::None);
  if (!IsSolvedBy(other)) return;
  _readyToUnlock = false;
  Unlock();
}

void HiddenVehicleLogicVoxel::Describe(Description& d) {
  HiddenVehicleLogicTrigger::Describe(d);
  FIELDS(d, HiddenVehicleLogicVoxel, _mapDoors, _ramArea, _collapsingAreas);
}

void HiddenVehicleLogicVoxel::Reset() {
  HiddenVehicleLogicTrigger::Reset();
  if (_ramArea) _ramArea->Reset();
  for (auto& door : _mapDoors) door->Reset();
  for (auto& area : _collapsingAreas) area->Reset();
}
