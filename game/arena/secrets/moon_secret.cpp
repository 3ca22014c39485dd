#include "game/arena/secrets/moon_secret.h"

#include <algorithm>

#include "engine/object/describe.h"
#include "engine/object/scene_object.h"
#include "engine/object/world.h"
#include "engine/physics/collider.h"
#include "engine/physics/contact.h"
#include "engine/physics/rigid_body.h"
#include "game/core/space_utils.h"
#include "game/effects/audio_manager.h"
#include "game/vehicles/car.h"

REGISTER_TYPE(Satellite)
REGISTER_TYPE(HiddenVehicleLogicMoon)

// ---- A dish.

void Satellite::Describe(Description& d) {
  using S = Satellite;
  FIELDS(d, S, _rotationEase, _hitParticle, _activatedEffect, _directions, _satellite, _minHitVelocity);
}

void Satellite::SetLocked(bool locked) {
  _locked = locked;
  if (_activatedEffect) _activatedEffect->SetActive(locked);
}

Quaternion Satellite::Direction() const {
  return Quaternion::FromEuler({0, Utils::ElementAt(_directions, _currentDirection), 0});
}

// Picks neither the wanted direction nor the one before it.
void Satellite::Reset(HiddenVehicleLogicMoon& logic) {
  _logic = logic;
  const int count = static_cast<int>(_directions.size());
  if (count == 0) return;
  _currentDirection = (logic.SatelliteDirectionIndex() + GetApp().random.Range(1, std::max(2, count - 1))) % count;
  GetApp().Part<Tweens>().Kill(&_satellite->Object());
  _satellite->SetRotation(Direction());
  _hit = false;
  SetLocked(false);
}

void Satellite::OnContactBegin(const Contact& contact) {
  if (_hit || _locked || (_logic && _logic->IsVehicleUnlocked)) return;
  const Car* car = contact.collider.GetObject().FindUp<Car>();
  if (!car || !car->IsLocalPlayer() || Length(contact.relativeVelocity) <= _minHitVelocity) return;
  const Vector3 place = contact.points.front().position;
  if (auto audio = AudioManager::Instance()) audio->CarBump(place, contact.relativeVelocity);
  _hitParticle.Spawn(place);
  _hit = true;
  _currentDirection = (_currentDirection + 1) % std::max(1, static_cast<int>(_directions.size()));
  GetApp()
      .Part<Tweens>()
      .RotateLocal(*_satellite, Direction(), _rotationEase.duration)
      .Ease(_rotationEase.ease)
      .Unscaled(_rotationEase.ignoreTimeScale)
      .OnComplete(this, &Satellite::FinishTurn);
}

void Satellite::FinishTurn() {
  _hit = false;
  onRotate(*this);
}

// ---- The saucer.

void HiddenVehicleLogicMoon::Describe(Description& d) {
  using H = HiddenVehicleLogicMoon;
  HiddenVehicleLogic::Describe(d);
  FIELDS(d, H, _targetCollider, _satelliteDirectionIndex, _animation, _moveAnimation, _flagAnimation, _kickBackAmount,
         _damage);
}

void HiddenVehicleLogicMoon::PlaySound(const char* sound) {
  if (auto audio = AudioManager::Instance()) audio->PlaySound(sound);
}

void HiddenVehicleLogicMoon::OnCreate() {
  _collider = GetObject().Find<Collider>();
  for (Satellite* satellite : GetApp().Objects().FindAll<Satellite>()) _satellites.push_back(satellite);
}

void HiddenVehicleLogicMoon::OnStart() {
  _collider->SetEnabled(false);
  for (auto& satellite : _satellites) satellite->onRotate.Add(this, &HiddenVehicleLogicMoon::OnSatelliteRotate);
}

// Stops a saucer that was on its way in the player's last life.
void HiddenVehicleLogicMoon::Reset() {
  Stop(_waiting);
  _currentState = State::Ready;
  _collider->SetEnabled(false);
  for (auto& satellite : _satellites) satellite->Reset(*this);
  _animation->Play(_moveAnimation->Name());
  _animation->Sample();
  _animation->Stop();
}

void HiddenVehicleLogicMoon::OnSatelliteRotate(Satellite&) {
  const auto isAligned = [this](auto& one) { return one->CurrentDirection() == _satelliteDirectionIndex; };
  if (!std::all_of(_satellites.begin(), _satellites.end(), isAligned)) return;
  for (auto& satellite : _satellites) satellite->SetLocked(true);
  PlaySound("UIHiddenUnlock");
  Show(_moveAnimation, State::Hostile);
}

void HiddenVehicleLogicMoon::Show(const Ref<AnimationClip>& clip, State nextState) {
  _waiting = Start(WaitForAnimation(clip->Name(), nextState));
}

Routine HiddenVehicleLogicMoon::WaitForAnimation(std::string clip, State nextState) {
  _animation->Play(clip);
  while (_animation->IsPlaying()) co_await EndOfFrame();
  _collider->SetEnabled(true);
  _currentState = nextState;
}

void HiddenVehicleLogicMoon::OnTriggerBegin(Collider& other) {
  Car* car = other.GetObject().FindUp<Car>();
  const bool isPlayer = car && car->IsLocalPlayer();
  if (_currentState == State::Hostile && _targetCollider == other) {
    _collider->SetEnabled(false);
    PlaySound("UFO");
    _currentState = State::NonHostile;
    Show(_flagAnimation, State::NonHostile);
  } else if (_currentState == State::Hostile && isPlayer) {
    KickBack(*car);
  } else if (_currentState == State::NonHostile && isPlayer && IsSolvedBy(other)) {
    PlaySound("UFO");
    _currentState = State::Unlocked;
    Unlock();
  }
}

void HiddenVehicleLogicMoon::KickBack(Car& car) const {
  const Vector3 away = VectorExtensions::GetXZ(car.GetTransform().Position() - GetTransform().Position());
  car.SetUnresponsive(0.5f, true, true, true);
  car.RigidBody().AddVelocity(Normalised(away) * _kickBackAmount);
  car.AddLife(-_damage, -1, DamageContext::Collision, true, PowerupType::None, false);
}
