#include "apps/matches/chronicle.h"

#include <cstdio>

#include "apps/matches/trial.h"
#include "engine/network/relay_client.h"
#include "engine/object/app.h"
#include "engine/object/scene_object.h"
#include "game/match/game_manager.h"
#include "game/vehicles/ai/ai_library.h"
#include "game/vehicles/ai/poolable_bot_brain.h"
#include "game/vehicles/bot_car.h"
#include "game/vehicles/car.h"
#include "game/vehicles/vehicle_settings.h"

namespace {

constexpr double PushTime = 2;  // seconds after a touch or a shot in which a fall counts as its effect
constexpr double AmbushTime = 4;
constexpr double TrapTime = 3;         // how long a trap makes a car slip, freezes it or takes control of it
constexpr double HealthASecond = 1.4;  // average loss of a car, which is also the damage for each second in a trap
constexpr float Touch = 2.4f;          // metres from the centre of a car to another car
constexpr float Edge = -0.7f;          // height below which a car has left the ground
constexpr float Spot = 2;              // metres; a car that stays within them stands still
constexpr double LongStand = 5;        // seconds

std::string CharacterOf(const Car& car) {
  for (auto& brain : car.GameManager()->AILibrary()->ActiveAIs()) {
    if (brain && brain->AILogic() && &brain->AILogic()->Vehicle() == &car) return brain->GetObject().Name();
  }
  return "player";
}

}  // namespace

Chronicle::Chronicle(App& app, Tally& tally, PowerupTrial* trial, std::string arena, bool tells)
    : _app(app), _tally(tally), _trial(trial), _arena(std::move(arena)), _tells(tells) {}

double Chronicle::Now() const { return _app.clock.Now(); }

void Chronicle::Watch(double seconds) {
  for (Car* car : GameManager::Instance()->ActiveCars()) {
    Life& life = _lives[car->ViewID()];
    if (!life.car) Begin(life, *car);
    Look(life, seconds);
  }
  LookForLeader(seconds);
}

template <class F>
void Chronicle::ForTables(const Life& life, F change) {
  for (Tally::Lives* lives : life.tables) change(*lives);
}

void Chronicle::Begin(Life& life, Car& car) {
  const std::string vehicle = car.GetObject().Name(), family = car.SettingsModifier().baseSettings->Name();
  life = {.car = car,
          .vehicle = vehicle,
          .tables = {&_tally.all, &_tally.arenas[_arena], &_tally.families[family], &_tally.vehicles[vehicle],
                     &_tally.characters[CharacterOf(car)]},
          .health = car.Health(),
          .score = car.Score(),
          .begunAt = Now(),
          .since = Now()};
  car.onHurt.Add({this, &Chronicle::OnHurt});
  car.onKilled.Add({this, &Chronicle::OnKilled});
  car.onCurrentPowerupStateChange.Add(this, [this](PowerupType kind, PowerupState state) {
    if (state == PowerupState::Active) ++_tally.weapons[NameOf(kind)].shots;
  });
}

// ---- Damage

std::string Chronicle::WeaponOf(const CarDamage& damage) const {
  if (damage.powerup != PowerupType::None) return NameOf(damage.powerup);
  if (damage.context == DamageContext::PowerUp) return NameOf(PowerupType::Spikes);
  const Car* dealer = GameManager::Instance()->FindCar(damage.dealer);
  if (dealer && dealer->IsBoostingDamage()) return NameOf(dealer->CurrentPowerUpType());
  return NameOf(damage.context);
}

void Chronicle::OnHurt(Car& car, const CarDamage& damage) {
  Life& life = _lives[car.ViewID()];
  const std::string weapon = WeaponOf(damage);
  ++_tally.weapons[weapon].hits;
  _tally.weapons[weapon].damage += damage.lost;
  if (damage.lost > 0) CreditHarm(life, weapon, damage);
  if (damage.lost == 0 && damage.powerup != PowerupType::None) {
    life.trap = weapon;
    life.trapper = damage.dealer;
    life.trappedUntil = Now() + TrapTime;
  }
  if (_lives.contains(damage.dealer)) {
    ++_tally.touches;
    if (Now() - life.begunAt < AmbushTime && !std::exchange(life.isAmbushed, true)) ++_tally.ambushes;
  }
  // If a car is pushed into the water, the push counts as the cause.
  if (damage.dealer == -1 && life.onGroundAt - life.hurtAt < PushTime && car.Health() == 0) return;
  life.lastWeapon = weapon;
  life.lastDealer = damage.dealer;
  life.hurtAt = Now();
}

// Damage in the water counts for the car that pushed, and damage during a trap also for the one that set it.
void Chronicle::CreditHarm(const Life& life, const std::string& weapon, const CarDamage& damage) {
  if (!_trial) return;
  const int view = life.car->ViewID();
  const bool isPushed = damage.dealer == -1 && life.onGroundAt - life.hurtAt < PushTime;
  const int dealer = isPushed ? life.lastDealer : damage.dealer;
  if (dealer != view) _trial->NoteHarm(dealer, isPushed ? life.lastWeapon : weapon, damage.lost, Now());
  const bool isTrapped = Now() < life.trappedUntil && life.trapper != view;
  if (isTrapped && life.trapper != dealer) _trial->NoteHarm(life.trapper, life.trap, damage.lost, Now());
}

void Chronicle::OnKilled(Car& car, DamageContext cause) {
  Life& life = _lives[car.ViewID()];
  EndStand(life, car.GetTransform().Position());
  if (_trial) _trial->NoteHealth(car.ViewID(), -life.health, Now());
  std::string name = NameOf(cause);
  if (cause == DamageContext::Pit || cause == DamageContext::Water) {
    const bool isPushed = life.onGroundAt - life.pushedAt < PushTime;
    name += isPushed ? " (pushed)" : " (alone)";
    if (!isPushed) ForTables(life, [](Tally::Lives& lives) { ++lives.falls; });
  }
  ++_tally.ends[name];
  _tally.crownsOfLives.push_back(life.crowns);
  ForTables(life, [](Tally::Lives& lives) { ++lives.ends; });
  ++_tally.weapons[life.lastWeapon].kills;
  if (auto dealer = _lives.find(life.lastDealer); dealer != _lives.end()) {
    ForTables(dealer->second, [](Tally::Lives& lives) { ++lives.kills; });
  }
  if (car.ViewID() == _leader) {
    ++_tally.leader.ends;
    ++_tally.leaderEnds[life.lastWeapon];
  }
  if (!_tells) return;
  std::printf("%6.1f  %s ends: %s, at %.1f, %.1f, %.1f\n", Now(), life.vehicle.c_str(), name.c_str(), life.edge.x,
              life.edge.y, life.edge.z);
}

void Chronicle::LookForLeader(double seconds) {
  GameManager::Instance()->UpdateCrownHighestScore();  // which otherwise waits for the player
  const NetworkRoom* room = _app.Part<RelayClient>().Room();
  const Value* crowned = room ? room->properties.Find("cr") : nullptr;
  const int leader = crowned && crowned->Is<int>() ? crowned->As<int>() : -1;
  if (leader != -1) _tally.leader.seconds += seconds;
  if (std::exchange(_leader, leader) != leader && leader != -1) ++_tally.leader.changes;
}

// ---- Driving

void Chronicle::Look(Life& life, double seconds) {
  Car& car = *life.car;
  const int crowns = std::max(0, car.Score() - std::exchange(life.score, car.Score()));
  life.crowns += crowns;
  const double still = Now() - life.since > 1 ? seconds : 0;
  ForTables(life, [=](Tally::Lives& lives) {
    lives.seconds += seconds;
    lives.still += still;
    lives.crowns += crowns;
  });
  _tally.metres += car.Velocity() * seconds;

  const Vector3 position = car.GetTransform().Position();
  const bool isShot = car.Health() < life.health && car.Health() > 0;
  const bool isPushed = isShot || car.Slipping() || GameManager::Instance()->CheckSphereCars(&car, position, Touch);
  if (isPushed) life.pushedAt = Now();
  if (_trial) {
    if (car.Slipping() || car.Frozen()) {
      const int sign = life.trapper == car.ViewID() ? -1 : 1;
      _trial->NoteHarm(life.trapper, life.trap, sign * HealthASecond * seconds, Now());
    }
    _trial->NoteHealth(car.ViewID(), car.Health() - life.health, Now());
    _trial->NoteCrowns(car.ViewID(), crowns, Now());
    _trial->Look(car, Now());
  }
  life.health = car.Health();
  if (position.y > Edge && car.WheelsGrounded()) {
    life.onGroundAt = Now();
    life.edge = position;
  }
  if (Distance(position, life.spot) > Spot) EndStand(life, position);
}

void Chronicle::EndStand(Life& life, const Vector3& position) {
  const double stood = Now() - std::exchange(life.since, Now());
  const Vector3 spot = std::exchange(life.spot, position);
  _tally.longestStand = std::max(_tally.longestStand, stood);
  if (stood < LongStand) return;
  ++_tally.longStands;
  if (!_tells) return;
  std::printf("%6.1f  %s stood for %.0f s at %.1f, %.1f, %.1f\n", Now(), life.vehicle.c_str(), stood, spot.x, spot.y,
              spot.z);
}
