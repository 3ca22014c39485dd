#include "game/powerups/weapons/projectile_manager.h"

#include <algorithm>

#include "engine/network/network_room.h"
#include "engine/network/relay_client.h"
#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/object/scene_object.h"
#include "engine/object/world.h"
#include "game/match/game_manager.h"
#include "game/powerups/shield.h"
#include "game/powerups/weapons/abstract_persistent_weapon.h"
#include "game/powerups/weapons/projectile_library.h"
#include "game/powerups/weapons/shot.h"
#include "game/vehicles/car.h"

REGISTER_TYPE(ProjectileManager)

namespace {

constexpr uint8_t WeaponHandler = 2;
constexpr double MaxDelay = 5;  // seconds that the message about a shot may take

}  // namespace

void ProjectileManager::Describe(Description& d) {
  d.RemoteCall("RunRPC", &ProjectileManager::RunRPC)
      .RemoteCall("RunRPCPersistent", &ProjectileManager::RunRPCPersistent);
}

Ref<ProjectileManager> ProjectileManager::Instance() {
  static PerApp<Ref<ProjectileManager>> instance;
  if (!*instance) instance = App::Current().Objects().FindFirst<ProjectileManager>();
  return *instance;
}

bool ProjectileManager::MatchGoesOn() {
  App& app = App::Current();
  const GameManager* manager = GameManager::Instance();
  return manager && !manager->LevelLoading() && !app.IsQuitting() && app.Part<RelayClient>().Room();
}

Vector3 ProjectileManager::Ahead(const Car& car, const Vector3& position) {
  return position + car.VelocityVector() * (App::Current().Part<RelayClient>().Ping() / 1000.0f);
}

// ---- Sending.

void ProjectileManager::RPC(uint8_t handler, NetworkTargets targets, const Table& shot) {
  GetObject().Find<NetworkView>()->Call(&ProjectileManager::RunRPC, targets, handler, shot);
}

void ProjectileManager::Fire(const ProjectileMap& projectile, const Vector3& position, int ownerViewID, Table shot) {
  shot.Merge(
      Table{{Shot::KEY_PROJECTILE, projectile.Index()}, {Shot::KEY_ORIGIN, position}, {Shot::KEY_OWNER, ownerViewID}});
  RPC(WeaponHandler, NetworkTargets::AllViaServer, shot);
}

void ProjectileManager::RPCPersistent(const ProjectileMap& projectile, const Vector3& position, int ownerViewID,
                                      float timeLeft, Table shot) {
  shot.Merge(Table{{Shot::KEY_PROJECTILE, projectile.Index()},
                   {Shot::KEY_ORIGIN, position},
                   {Shot::KEY_ROOM_OWNER, ownerViewID},
                   {Shot::KEY_TIME_LEFT, timeLeft}});
  GetObject().Find<NetworkView>()->Call(&ProjectileManager::RunRPCPersistent, NetworkTargets::MasterClient, shot);
}

// ---- Checking.

bool ProjectileManager::MayFire(int ownerViewID, uint8_t projectileIndex, const Vector3& origin,
                                const NetworkMessageInfo& info) const {
  constexpr float Reach = 40;  // metres: a car may be well ahead of its copy here
  if (info.sender->IsLocal()) return true;
  const Car* car = GameManager::Instance()->FindCar(ownerViewID);
  if (car && !car->IsOf(*info.sender)) return false;
  if (car && Distance(car->GetTransform().Position(), origin) < Reach) {
    for (const IArmed* one : car->GetObject().FindAllDown<IArmed>(SceneObject::Search::All)) {
      if (one->Fires(projectileIndex)) return true;
    }
  }
  const int sender = info.sender->Number();
  return std::any_of(_lastShots.begin(), _lastShots.end(), [&](const LastShots& last) {
    return last.owner == ownerViewID && (last.maker == sender || last.controller == sender) &&
           last.projectileIndex == projectileIndex && GetApp().clock.RealNow() - last.time < MaxDelay &&
           Distance(last.place, origin) < Reach;
  });
}

void ProjectileManager::NoteLastShots(const Car& car, const IArmed& weapon) {
  const auto manager = Instance();
  if (!manager || car.LocalControl()) return;
  const double now = manager->GetApp().clock.RealNow();
  std::erase_if(manager->_lastShots, [now](const LastShots& last) { return now - last.time > MaxDelay; });
  const NetworkPlayer* controller = car.NetworkView()->Controller();
  for (int i = 0; i < std::ssize(ProjectileLibrary::Instance()->ProjectileDefinitions()); ++i) {
    const auto index = static_cast<uint8_t>(i);
    if (!weapon.Fires(index)) continue;
    manager->_lastShots.push_back({car.ViewID(), car.NetworkView()->Maker(), controller ? controller->Number() : 0,
                                   index, car.GetTransform().Position(), now});
  }
}

// ---- Receiving.

void ProjectileManager::RunRPC(uint8_t handler, const Table& shot, const NetworkMessageInfo& info) {
  if (handler == Shield::SHIELD_FORCE_RPC) return Shield::CreatePushForce(shot, info);
  const bool isLeft = handler == TogglePowerup::PROJECTILE_RPC;
  Start(Make(isLeft ? &TogglePowerup::CreateProjectile : &CreateDefaultWeapon,
             isLeft ? Shot::KEY_TOGGLE_OWNER : Shot::KEY_OWNER, shot, info.sender, info.sendTime));
}

void ProjectileManager::RunRPCPersistent(const Table& shot, const NetworkMessageInfo& info) {
  Start(Make(&CreatePersistentWeapon, Shot::KEY_ROOM_OWNER, shot, info.sender, info.sendTime));
}

// Waits for the check to pass, as the state that shows a car's weapon arrives later than the shot.
Routine ProjectileManager::Make(Handler make, uint8_t ownerKey, Table shot, Ref<NetworkPlayer> sender, double time) {
  constexpr double MaxWait = 0.5;
  const NetworkMessageInfo info{sender, GetObject().Find<NetworkView>(), time};
  const double begin = GetApp().clock.RealNow();
  while (!MayFire(shot.Get<int>(ownerKey), shot.Get<uint8_t>(Shot::KEY_PROJECTILE), shot.Get<Vector3>(Shot::KEY_ORIGIN),
                  info)) {
    if (GetApp().clock.RealNow() - begin > MaxWait) co_return;
    co_await NextFrame();
    if (!MatchGoesOn() || !sender) co_return;  // the sender is gone once this peer leaves the room
  }
  make(shot, info);
}

void ProjectileManager::CreateDefaultWeapon(const Table& shot, const NetworkMessageInfo& info) {
  const int owner = shot.Get<int>(Shot::KEY_OWNER);
  const Car* car = GameManager::Instance()->FindCar(owner);  // null if it was just destroyed
  const auto index = shot.Get<uint8_t>(Shot::KEY_PROJECTILE);
  AbstractSpawnableWeapon& weapon =
      ProjectilePool::FetchProjectileFromPool(index, shot.Get<Vector3>(Shot::KEY_ORIGIN), Quaternion::Identity);
  weapon.ProjectileIndex = index;
  weapon.OwnerViewID = owner;
  weapon.TimeStamp = info.sendTime;
  weapon.IsMine = car && car->IsLocalPlayer() && info.sender->IsLocal();
  weapon.Begin(shot);
}

void ProjectileManager::CreatePersistentWeapon(const Table& shot, const NetworkMessageInfo&) {
  auto& client = App::Current().Part<RelayClient>();
  if (!client.IsMaster()) return;  // another peer has become the master client
  const ProjectileDefinition& definition = (*ProjectileLibrary::Instance())[shot.Get<uint8_t>(Shot::KEY_PROJECTILE)];
  const auto position = shot.Get<Vector3>(Shot::KEY_ORIGIN);
  Table rest = shot;
  rest.Remove(Shot::KEY_PROJECTILE);
  rest.Remove(Shot::KEY_ORIGIN);
  client.CreateForRoom(definition.projectile->Name(), position, Quaternion::Identity, {rest});
}
