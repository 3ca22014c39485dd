#include "game/debug/destructible_object_analyser.h"

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/object/world.h"
#include "engine/physics/collider.h"
#include "engine/physics/rigid_body.h"
#include "engine/render/graphics.h"
#include "game/core/space_utils.h"

REGISTER_TYPE(DestructibleObjectAnalyser)

void DestructibleObjectAnalyser::Describe(Description& d) {
  FIELDS(d, DestructibleObjectAnalyser, _on, _upperLimitOfObjects, _gridSlices, _gridSize, _worldSize);
}

namespace {

constexpr Colour Sparse{0, 1, 0, 1}, Crowded{1, 0, 0, 1};

}  // namespace

void DestructibleObjectAnalyser::OnLateFrame() {
  if (!_on) return;
  GetApp().Part<Graphics>().SetDebugLines(true);
  DrawGrid();
  std::vector<Collider*> all;
  for (RigidBody* body : GetApp().Objects().FindAll<RigidBody>()) {
    if (auto* collider = body->GetObject().Find<Collider>()) all.push_back(collider);
  }
  const auto half = static_cast<float>(_gridSize / 2), size = static_cast<float>(_gridSize);
  for (int x = -_gridSlices; x < _gridSlices; ++x) {
    for (int z = -_gridSlices; z < _gridSlices; ++z) {
      const Vector3 cell{half + size * static_cast<float>(x), 0, half + size * static_cast<float>(z)};
      DrawCell(GetTransform().Position() + cell, all);
    }
  }
}

void DestructibleObjectAnalyser::DrawGrid() {
  Graphics& graphics = GetApp().Part<Graphics>();
  const auto half = static_cast<float>(_worldSize / 2);
  for (int i = -_gridSlices; i < _gridSlices; ++i) {
    const auto way = static_cast<float>(i * _gridSize);
    for (const auto& [along, across] :
         {std::pair(Vector3::Right, Vector3::Forward), {Vector3::Forward, Vector3::Right}}) {
      const Vector3 middle = GetTransform().Position() + across * way;
      graphics.DrawLine(middle - along * half, middle + along * half, Sparse);
    }
  }
}

void DestructibleObjectAnalyser::DrawCell(const Vector3& centre, const std::vector<Collider*>& all) {
  const Box cell{centre, Vector3::One * (static_cast<float>(_gridSize) / 2)};
  std::vector<Box> inside;
  for (const Collider* collider : all) {
    if (const Box bounds = collider->Bounds(); bounds.Overlaps(cell)) inside.push_back(bounds);
  }
  const float share = static_cast<float>(inside.size()) / static_cast<float>(_upperLimitOfObjects);
  const Colour colour = Lerp(Sparse, Crowded, share);
  for (const Box& box : inside) {
    Utils::DrawOrientedBoundingBoxDebug(box.centre, Quaternion::Identity, box.Size(), 0, colour);
  }
}
