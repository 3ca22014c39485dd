#include "game/debug/object_spawner.h"

#include <cmath>

#include "engine/content/blueprint.h"
#include "engine/navigation/navigation.h"
#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/physics/collider.h"
#include "engine/physics/rigid_body.h"

REGISTER_TYPE(ObjectSpawner)
REGISTER_TYPE(CubeSpawner)

void ObjectSpawner::Describe(Description& d) { FIELDS(d, ObjectSpawner, _objectToSpawn, radiusScale, amount); }
void CubeSpawner::Describe(Description& d) { FIELDS(d, CubeSpawner, CubePrefab, Interval); }

namespace {

constexpr float ReachOfGround = 4;  // metres

int BodiesIn(const ObjectPlan& plan) {
  int count = 0;
  for (const ComponentPlan& component : plan.components) count += component.type == &TypeOf<RigidBody>();
  for (const ObjectPlan& child : plan.children) count += BodiesIn(child);
  return count;
}

}  // namespace

int ObjectSpawner::Spawn() {
  if (!_objectToSpawn) return 0;
  int placed = 0;
  for (int i = 0; i < amount; ++i) {
    const float angle = radiusScale * static_cast<float>(i) / static_cast<float>(amount) * 2 * Pi;
    const Vector3 away = Vector3{std::cos(angle), 0, std::sin(angle)} * (static_cast<float>(i) * radiusScale);
    const auto ground = GetApp().Part<Navigation>().Nearest(GetTransform().Position() + away, ReachOfGround);
    if (!ground) continue;
    _spawnedObjects.emplace_back(&Instantiate(*_objectToSpawn, *ground, Quaternion::Identity));
    ++placed;
  }
  return placed;
}

void ObjectSpawner::Clear() {
  for (auto& copy : _spawnedObjects) Destroy(copy.Get());
  _spawnedObjects.clear();
}

void ObjectSpawner::Break() {
  for (auto& copy : _spawnedObjects) {
    if (!copy) continue;
    for (RigidBody* body : copy->FindAllDown<RigidBody>()) {
      body->SetKinematic(false);
      if (auto* collider = body->GetObject().Find<Collider>()) collider->SetTrigger(false);
    }
  }
}

int ObjectSpawner::GetRBCount() const { return _objectToSpawn ? BodiesIn(_objectToSpawn->GetBlueprint().Plan()) : 0; }

void CubeSpawner::OnFrame() {
  _timer += GetApp().clock.Delta();
  if (!CubePrefab || _timer <= Interval) return;
  _timer = 0;
  Random& random = GetApp().random;
  const auto part = [&random] { return random.Normal(0, 1); };  // so that all rotations are equally likely
  Instantiate(*CubePrefab, GetTransform().Position(), Normalised({part(), part(), part(), part()}));
}
