#include "game/powerups/weapons/projectile_manager.h"

#include <map>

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

const std::map<uint8_t, ProjectileManager::Handler> Handlers{
    {TogglePowerup::PROJECTILE_RPC, &TogglePowerup::CreateProjectile},
    {Shield::SHIELD_FORCE_RPC, &Shield::CreatePushForce}};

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

// ---- Telling.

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

// ---- Doing as told.

void ProjectileManager::RunRPC(uint8_t handler, const Table& shot, const NetworkMessageInfo& info) {
  const auto own = Handlers.find(handler);
  (own != Handlers.end() ? own->second : &CreateDefaultWeapon)(shot, info);
}

void ProjectileManager::CreateDefaultWeapon(const Table& shot, const NetworkMessageInfo& info) {
  const int owner = shot.Get<int>(Shot::KEY_OWNER);
  const Car* car = GameManager::Instance()->FindCar(owner);  // none: it has just ended
  if (car && !car->IsOf(*info.sender)) return;
  const auto index = shot.Get<uint8_t>(Shot::KEY_PROJECTILE);
  AbstractSpawnableWeapon& weapon =
      ProjectilePool::FetchProjectileFromPool(index, shot.Get<Vector3>(Shot::KEY_ORIGIN), Quaternion::Identity);
  weapon.ProjectileIndex = index;
  weapon.OwnerViewID = owner;
  weapon.TimeStamp = info.sendTime;
  weapon.IsMine = car && car->IsLocalPlayer() && info.sender->IsLocal();
  weapon.Begin(shot);
}

void ProjectileManager::RunRPCPersistent(const Table& shot) {
  auto& client = GetApp().Part<RelayClient>();
  if (!client.IsMaster()) return;  // the role has moved meanwhile
  const ProjectileDefinition& definition = (*ProjectileLibrary::Instance())[shot.Get<uint8_t>(Shot::KEY_PROJECTILE)];
  const auto position = shot.Get<Vector3>(Shot::KEY_ORIGIN);
  Table rest = shot;
  rest.Remove(Shot::KEY_PROJECTILE);
  rest.Remove(Shot::KEY_ORIGIN);
  client.CreateForRoom(definition.projectile->Name(), position, Quaternion::Identity, {rest});
}
