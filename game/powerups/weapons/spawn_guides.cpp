#include "game/powerups/weapons/spawn_guides.h"

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "game/powerups/weapons/weapon_spawner.h"

REGISTER_TYPE(TurretSpawnGuideModifier)
REGISTER_TYPE(HealthSpawnGuideModifier)

void TurretSpawnGuideModifier::Describe(Description& d) {
  FIELDS(d, TurretSpawnGuideModifier, _spawnGuide, _swingAngle);
}

void TurretSpawnGuideModifier::OnCreate() {
  _originRotation = _spawnGuide->LocalRotation();
  GetObject().Find<WeaponSpawner>()->overwriteSpawnGuides = [this](int volley) { return GetSpawnGuides(volley); };
}

std::vector<Ref<Transform>> TurretSpawnGuideModifier::GetSpawnGuides(int volley) {
  const float angle = volley == 0 ? 0 : GetApp().random.Normal(0, _swingAngle);
  _spawnGuide->SetLocalRotation(_originRotation * Quaternion::AngleAxis(angle, Vector3::Up));
  return {_spawnGuide};
}

void HealthSpawnGuideModifier::Describe(Description& d) { FIELDS(d, HealthSpawnGuideModifier, _healthSpawnGuide); }

void HealthSpawnGuideModifier::OnCreate() {
  GetObject().Find<WeaponSpawner>()->overwriteSpawnGuides = [this](int volley) {
    using Guides = std::vector<Ref<Transform>>;
    return _healthSpawnGuide.empty() ? Guides() : Guides{_healthSpawnGuide[volley % _healthSpawnGuide.size()]};
  };
}
