#include "apps/matches/newcomer.h"

#include <algorithm>
#include <limits>

#include "engine/input/input.h"
#include "engine/network/relay_client.h"
#include "engine/object/app.h"
#include "engine/object/scene_object.h"
#include "engine/physics/physics.h"
#include "game/core/space_utils.h"
#include "game/match/coin_manager.h"
#include "game/match/coin_spawner.h"
#include "game/match/game_manager.h"
#include "game/powerups/power_up_spawner.h"
#include "game/powerups/powerup_manager.h"
#include "game/profile/player_persistent_state.h"
#include "game/vehicles/car.h"
#include "game/vehicles/car_spawn_data.h"

namespace {

constexpr double TimeBetweenLooks = 0.25;  // seconds; keys are pressed one look later
constexpr double TimeToFire = 2, TimeToForget = 6;
constexpr float Foresight = 0.9f;  // seconds

}  // namespace

// Creates a vehicle like the player's own, but without the end screen after each life.
void Newcomer::Begin() {
  const GameManager& manager = *GameManager::Instance();
  auto roomAt = [&manager](const Ref<SceneObject>& point) {
    float nearest = std::numeric_limits<float>::max();
    for (const Car* car : manager.ActiveCars()) {
      nearest = std::min(nearest, Distance(car->GetTransform().Position(), point->GetTransform().Position()));
    }
    return nearest;
  };
  const Transform& place = (*std::ranges::max_element(manager.SpawnPositions(), {}, roomAt))->GetTransform();
  const PlayerPersistentState& state = PlayerPersistentState::Load();
  const CarSpawnData data{.info = state.GetPlayerInfo("chuck", VehicleController::Player, 0, 0, -1, 255)};
  _car = _app.Part<RelayClient>().CreateOwned("chuck", place.Position(), place.Rotation(), data.Packed())->Find<Car>();
  _nextLook = _aimedAt = 0;
  _wish = 0;
}

void Newcomer::OnFrame() {
  if (!_car || !_car->GetObject().IsActive()) Begin();
  const double now = _app.clock.Now();
  if (!_steers || now < _nextLook) return;
  _nextLook = now + TimeBetweenLooks;
  Input& input = _app.Part<Input>();
  input.SetKey(Key::Left, _wish < 0);
  input.SetKey(Key::Right, _wish > 0);
  if (!_car->HasPowerup()) _armedAt = now;
  input.SetKey(Key::Space, now - _armedAt > TimeToFire);
  Look();
}

void Newcomer::Look() {
  const Transform& place = _car->GetTransform();
  const double now = _app.clock.Now();
  if (now - _aimedAt > TimeToForget || Distance(_aim, place.Position()) < 3) {
    _aim = ChooseAim();
    _aimedAt = now;
  }
  const Vector3 way = place.InverseTransformPoint(_aim);
  const float angle = std::atan2(way.x, way.z) * RadiansToDegrees;
  _wish = std::fabs(angle) < 12 ? 0 : angle < 0 ? -1 : 1;
  if (SecondsOnGround(_wish) >= Foresight) return;
  _wish = SecondsOnGround(-1) > SecondsOnGround(1) ? -1 : 1;
}

// Chooses a crown or box nearby, preferably ahead.
Vector3 Newcomer::ChooseAim() const {
  const GameManager& manager = *GameManager::Instance();
  const Transform& place = _car->GetTransform();
  float least = std::numeric_limits<float>::max();
  Vector3 best = place.TransformPoint({0, 0, 20});
  auto consider = [&](const Vector3& thing) {
    const Vector3 way = place.InverseTransformPoint(thing);
    const float effort = Length(way) + (way.z < 0 ? 20 : 0);
    if (std::fabs(way.y) > 4 || Length(way) < 3 || effort >= least || !IsWayFree(thing)) return;
    least = effort;
    best = thing;
  };
  for (CoinSpawner* crown : manager.CrownManager()->Spawners()) {
    if (crown->Visible()) consider(crown->GetTransform().Position());
  }
  for (PowerUpSpawner* box : manager.PowerUpManager()->Spawners()) {
    if (box->Visible() && !_car->HasPowerup()) consider(box->GetTransform().Position());
  }
  return best;
}

// Whether there is no wall in between.
bool Newcomer::IsWayFree(const Vector3& thing) const {
  const Vector3 from = _car->GetTransform().Position() + Vector3::Up;
  const Vector3 way = thing + Vector3::Up * 0.5f - from;
  RayHit hit;
  return !_app.Part<Physics>().Raycast({from, Normalised(way), Length(way), PhysicsUtility::GroundMask()}, hit);
}

// How long the car would stay on the ground if that key were held.
float Newcomer::SecondsOnGround(int key) const {
  constexpr float Step = 0.1f, Turn = 130 * Step;  // degrees
  const Transform& place = _car->GetTransform();
  Vector3 there = place.Position() + Vector3::Up * 2, way = VectorExtensions::GetXZ(place.Forward());
  for (float time = 0; time < 2 * Foresight; time += Step) {
    way = Quaternion::AngleAxis(Turn * static_cast<float>(key), Vector3::Up) * way;
    there += way * ((_car->Velocity() + 1) * Step);
    RayHit hit;
    if (!_app.Part<Physics>().Raycast({there, Vector3::Down, 6, PhysicsUtility::GroundMask()}, hit)) return time;
  }
  return 2 * Foresight;
}
