#include "game/powerups/weapons/range_locker.h"

#include <algorithm>

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "game/effects/audio_manager.h"
#include "game/match/game_manager.h"
#include "game/powerups/weapons/shot.h"
#include "game/powerups/weapons/weapon_spawner.h"
#include "game/vehicles/car.h"

REGISTER_TYPE(RangeLocker)

void RangeLocker::Describe(Description& d) { FIELDS(d, RangeLocker, _range, _updateRate, _locker); }

void RangeLocker::Locker::Describe(Description& d) {
  FIELDS(d, Locker, _weaponPivot, _lockAttachPoint, _lockIndicator, _spawnGuide);
}

void RangeLocker::OnCreate() {
  if (_locker.empty()) _locker.emplace_back();
  _spawner = GetObject().Find<WeaponSpawner>();
  _spawner->onWillSendTable.Add(this, &RangeLocker::OnWillSendTable);
  _spawner->overwriteSpawnGuides = [this](int volley) { return std::vector{GetLocker(volley)._spawnGuide}; };
}

void RangeLocker::OnEnable() {
  DisableLocks();
  Start(UpdateRangeLocker());
}

void RangeLocker::OnDisable() {
  StopAll();
  StopHomingLoopAudio();
  DisableLocks();
}

// ---- Locking on.

Routine RangeLocker::UpdateRangeLocker() {
  co_await EndOfFrame();
  for (;;) {
    LookForTargets();
    co_await Seconds(_updateRate);
  }
}

void RangeLocker::LookForTargets() {
  Car* owner = _spawner->Owner();
  if (!owner) return;
  const Vector3 centre = GetTransform().Position();
  GameManager::CarBuffer cars;
  const int count = owner->GameManager()->OverlapSphereCarsNoAlloc(owner, centre, _range, cars, false);
  if (count == 0) {
    StopHomingLoopAudio();
    return DisableLocks();
  }
  auto distance = [&](const Car* car) { return Distance(car->GetTransform().Position(), centre); };
  std::sort(cars.begin(), cars.begin() + count, [&](Car* a, Car* b) { return distance(a) < distance(b); });
  _lockedTarget = 0;
  for (int i = 0; i < std::ssize(_locker); ++i) {
    Car& car = *cars[i < count ? i : 0];
    const auto holds = [&](const Locker& locker) { return locker.target == car; };
    const auto held = static_cast<int>(std::count_if(_locker.begin(), _locker.end(), holds));
    if (i < count && held > 0) {
      _lockedTarget += held;
    } else {
      EnableLock(i < count ? SlotFor(centre) : _locker[i], car);
      ++_lockedTarget;
    }
  }
}

// Returns the first free slot, else the one with the farthest target.
RangeLocker::Locker& RangeLocker::SlotFor(const Vector3& centre) {
  const auto free = std::find_if(_locker.begin(), _locker.end(), [](const Locker& one) { return !one.target; });
  if (free != _locker.end()) return *free;
  auto distance = [&](const Locker& one) { return Distance(one.target->GetTransform().Position(), centre); };
  return *std::max_element(_locker.begin(), _locker.end(),
                           [&](const Locker& a, const Locker& b) { return distance(a) < distance(b); });
}

void RangeLocker::EnableLock(Locker& locker, Car& target) {
  locker.target = target;
  locker.offset = target.GetAttachPoint(locker._lockAttachPoint);
  if (!locker._lockIndicator) return;
  locker._lockIndicator->SetActive(true);
  if (auto audio = AudioManager::Instance()) audio->PUHomingLock(locker._lockIndicator->GetTransform().Position());
}

void RangeLocker::DisableLocks() {
  _lockedTarget = 0;
  for (Locker& locker : _locker) {
    locker.target = nullptr;
    if (locker._lockIndicator) locker._lockIndicator->SetActive(false);
  }
}

void RangeLocker::StopHomingLoopAudio() const {
  const Car* owner = _spawner->Owner();
  auto audio = AudioManager::Instance();
  if (audio && owner && owner->IsLocalPlayer()) audio->PUHomingLoopStop(owner->GetTransform());
}

// ---- Aiming.

void RangeLocker::OnFrame() {
  for (const Locker& locker : _locker) TurnPivot(locker);
}

// Turns it in the plane of the vehicle's roof.
void RangeLocker::TurnPivot(const Locker& locker) const {
  constexpr float TurnSpeed = 5;
  if (!locker._weaponPivot || !_spawner->Owner()) return;
  Transform& pivot = *locker._weaponPivot;
  const float part = TurnSpeed * GetApp().clock.Delta();
  if (!locker.target) return pivot.SetLocalRotation(Slerp(pivot.LocalRotation(), Quaternion::Identity, part));
  const Transform& car = _spawner->Owner()->GetTransform();
  const Vector3 aim = locker.target->GetTransform().Position() + locker.offset + Vector3::Up * 0.5f;
  const Vector3 level = aim - car.Up() * Dot(aim - car.Position(), car.Up());
  const Vector3 direction = level - GetTransform().Position();
  if (direction != Vector3::Zero) pivot.SetRotation(Slerp(pivot.Rotation(), Quaternion::LookRotation(direction), part));
}

void RangeLocker::OnWillSendTable(Table& shot, int volley) {
  constexpr float Ahead = 0.7f;  // seconds until a projectile lands on the target
  const Locker& locker = GetLocker(volley);
  const bool hasTarget = static_cast<bool>(locker.target);
  const Transform& place = GetTransform();
  shot.Set(Shot::KEY_TARGET, hasTarget ? locker.target->ViewID() : -1);
  shot.Set(Shot::KEY_POSITION, hasTarget
                                   ? locker.target->GetTransform().Position() + locker.target->VelocityVector() * Ahead
                                   : place.Position() + place.Forward() * _range);
  StopHomingLoopAudio();
}
