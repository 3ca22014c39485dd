#include "game/powerups/weapons/flash_bang_effect.h"

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/object/scene_object.h"
#include "engine/render/camera.h"
#include "engine/render/graphics.h"
#include "engine/render/renderer.h"
#include "game/match/game_manager.h"
#include "game/powerups/weapons/shot.h"
#include "game/vehicles/car.h"
#include "game/vehicles/player_car.h"

REGISTER_TYPE(FlashBangEffect)

void FlashBangEffect::Describe(Description& d) {
  AbstractSpawnableWeapon::Describe(d);
  FIELDS(d, FlashBangEffect, _fadeCurve, screenRange, _rocket, _flash, _screenGlow, _rocketFlyTime, _flyHeight,
         _flyEase, _smokeBurst, _flashLifeTime);
}

void FlashBangEffect::Init(const Table& shot) {
  AbstractSpawnableWeapon::Init(shot);
  Start(Fire(shot.Get<Vector3>(Shot::KEY_VELOCITY)));
}

Routine FlashBangEffect::Fire(Vector3 velocity) {
  constexpr float Drift = 0.5f;  // of the velocity of its vehicle
  _smokeBurst.Spawn(GetTransform().Position());
  const Vector3 start = _rocket->Position();
  for (float time = 0; time < _rocketFlyTime; time += GetApp().clock.Delta()) {
    const float part = time / _rocketFlyTime;
    _rocket->SetPosition(
        start + Vector3(velocity.x * Drift * part, _flyHeight * PlaceOf(_flyEase, part), velocity.z * Drift * part));
    co_await NextFrame();
  }
  _rocket->Object().SetActive(false);
  _flash->Object().SetActive(true);
  _flash->SetPosition(_rocket->Position());
  BlindWhoSees(_rocket->Position());
  co_await Seconds(_flashLifeTime);
  _flash->Object().SetActive(false);
  co_await Seconds(_lifeTime - _flashLifeTime);
  ReturnToPool();
}

void FlashBangEffect::BlindWhoSees(const Vector3& explodePosition) {
  const Camera* camera = GetApp().Part<Graphics>().MainCamera();
  const Vector3 seen = camera ? camera->WorldToViewport(explodePosition) : Vector3(0.5f, 0.5f, 0);
  const auto isOnScreen = [&](float place) { return place >= -screenRange && place <= 1 + screenRange; };
  const Car* car = Game().GetLocalPlayerCar();
  if (IsMine || !car || !isOnScreen(seen.x) || !isOnScreen(seen.y)) return;
  auto* player = dynamic_cast<PlayerCar*>(&car->Implementation());
  if (!player || player->Blinded) return;
  player->Blinded = true;
  _blinded = player;
  Start(Glow());
}

// Shows a white quad in front of the camera.
Routine FlashBangEffect::Glow() {
  static const ValueId colour = ValueIdOf("_Color");
  auto* renderer = _screenGlow->Object().Find<Renderer>();
  const Ref<Renderer> sheet = renderer;
  _screenGlow->Object().SetActive(true);
  for (float time = 0; time < _lifeTime && sheet; time += GetApp().clock.Delta()) {
    if (const Camera* camera = GetApp().Part<Graphics>().MainCamera()) {
      const Transform& eye = camera->GetTransform();
      _screenGlow->SetPose(eye.Position() + eye.Forward(), eye.Rotation());
    }
    ShaderParameters values = sheet->Values();
    values.Set(colour, Colour{1, 1, 1, _fadeCurve.Evaluate(time / _lifeTime)});
    sheet->SetValues(std::move(values));
    co_await NextFrame();
  }
  _screenGlow->Object().SetActive(false);
}

void FlashBangEffect::OnDisable() {
  if (_blinded) _blinded->Blinded = false;
}
