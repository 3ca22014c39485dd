#include "game/powerups/weapons/multi_bullet.h"

#include "engine/math/scalar.h"
#include "game/powerups/weapons/shot.h"

REGISTER_TYPE(MultiBullet)
REGISTER_TYPE(MultiBulletAmountModifier)
REGISTER_TYPE(MultiBulletSizeModifier)
REGISTER_TYPE(MultiBulletAim)
REGISTER_TYPE(MultiBulletAmountModifierProxy)

namespace {

// Direction of one of several shots that spread evenly; a single one goes straight on.
Quaternion TurnInFan(int number, int count, float halfWidth) {
  const float place = count > 1 ? static_cast<float>(number) / static_cast<float>(count - 1) : 0.5f;
  return Quaternion::AngleAxis(Lerp(-halfWidth, halfWidth, place), Vector3::Up);
}

}  // namespace

void MultiBullet::Describe(Description& d) {
  AbstractSpawnableWeapon::Describe(d);
  FIELDS(d, MultiBullet, _projectile);
  d.Field("_count", &MultiBullet::Count).Field("_baseScale", &MultiBullet::BaseScale);
}

void MultiBullet::Init(const Table& shot) {
  AbstractSpawnableWeapon::Init(shot);
  const auto position = shot.Get<Vector3>(Shot::KEY_ORIGIN);
  const auto direction = shot.Get<Vector3>(Shot::KEY_FORWARD);
  Table one = shot;
  for (int i = 0; i < Count; ++i) {
    AbstractSpawnableWeapon& weapon =
        ProjectilePool::FetchProjectileFromPool(_projectile.Index(), position, Quaternion::Identity);
    weapon.GetTransform().SetLocalScale(Vector3::One * BaseScale);
    weapon.OwnerViewID = OwnerViewID;
    weapon.TimeStamp = TimeStamp;
    weapon.IsMine = IsMine;
    weapon.ProjectileIndex = _projectile.Index();
    one.Set(Shot::KEY_FORWARD, TurnInFan(i, Count, Angle()) * direction);
    weapon.Begin(one);
  }
  ReturnToPool();
}

void MultiBulletAim::Describe(Description& d) { FIELDS(d, MultiBulletAim, _aimIndicator, _amount); }

void MultiBulletAim::ResetAimIndicator() {
  for (int i = 0; i < std::ssize(_aimIndicator); ++i) {
    const bool shown = i < _amount;
    _aimIndicator[i]->Object().SetActive(shown);
    _aimIndicator[i]->SetLocalRotation(shown ? TurnInFan(i, _amount, static_cast<float>(10 * _amount - 10))
                                             : Quaternion::Identity);
  }
}

void MultiBulletAim::AddShots(int shots) {
  _amount += shots;
  ResetAimIndicator();
}

void MultiBulletAmountModifierProxy::OnApplyModification() {
  SpawnedWeaponModifierProxy::OnApplyModification();
  if (auto* aim = GetObject().Find<MultiBulletAim>()) aim->AddShots(1);
}
