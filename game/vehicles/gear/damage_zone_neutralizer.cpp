#include "game/vehicles/gear/damage_zone_neutralizer.h"

#include <algorithm>
#include <array>

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/physics/collider.h"
#include "engine/physics/physics.h"
#include "game/effects/audio_manager.h"
#include "game/match/game_manager.h"
#include "game/powerups/weapons/damage_zone_projectile.h"
#include "game/vehicles/car.h"

REGISTER_TYPE(DamageZoneNeutralizer)

void DamageZoneNeutralizer::Describe(Description& d) {
  DamageZoneNeutralizerBase::Describe(d);
  FIELDS(d, DamageZoneNeutralizer, _alarmRange, _alarmPlaytime, _ownerVehicle, _alarmType);
}

void DamageZoneNeutralizer::SwitchAlarm(bool on) {
  if (on) {
    Stop(_alarm);
    _alarm = Start(SoundAlarm());
  }
  _inAlarm = on;
}

void DamageZoneNeutralizer::OnDisable() {
  StopAll();
  if (auto audio = AudioManager::Instance()) audio->StopSpecial(_ownerVehicle->GetTransform(), _alarmType, 3);
  _inAlarm = false;
}

Routine DamageZoneNeutralizer::Watch() {
  for (;; co_await Seconds(0.25f)) {
    if (const bool isNear = IsDangerNear(); isNear != _inAlarm) SwitchAlarm(isNear);
  }
}

bool DamageZoneNeutralizer::IsDangerNear() const {
  const GameManager* manager = _ownerVehicle->GameManager();
  if (!manager) return false;
  const Vector3 position = _ownerVehicle->GetTransform().Position();
  GameManager::CarBuffer cars;
  const int count = manager->OverlapSphereCarsNoAlloc(_ownerVehicle.Get(), position, _alarmRange, cars, false);
  if (std::any_of(cars.begin(), cars.begin() + count, [this](Car* car) { return IsVehicleCandidateVictim(car); })) {
    return true;
  }
  auto& physics = GetApp().Part<Physics>();
  std::array<Collider*, 64> zones;
  const int zoneCount = physics.FindInBox(position, Vector3::One * _alarmRange, Quaternion::Identity,
                                          physics.GetLayers().Mask({"Damage Zone"}), zones, true);
  return std::any_of(zones.begin(), zones.begin() + zoneCount, [&](const Collider* zone) {
    return zone->GetObject().Find<DamageZoneProjectile>() &&
           Distance(zone->GetTransform().Position(), position) < _alarmRange;
  });
}

Routine DamageZoneNeutralizer::SoundAlarm() {
  Transform& place = _ownerVehicle->GetTransform();
  if (auto audio = AudioManager::Instance()) audio->StartSpecial(place, _alarmType);
  co_await Seconds(_alarmPlaytime);
  if (auto audio = AudioManager::Instance()) audio->StopSpecial(place, _alarmType, 3);
}
