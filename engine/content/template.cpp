#include "engine/content/template.h"

#include "engine/content/blueprint.h"
#include "engine/object/app.h"
#include "engine/object/world.h"

Template::Template() = default;
Template::~Template() = default;

std::vector<const Component*> Template::Components() const {
  return _blueprint ? _blueprint->Components() : std::vector<const Component*>();
}

SceneObject& Instantiate(const Template& original, const CopyDefinition& definition) {
  App::Scope scope(original.GetApp());
  World& world = original.GetApp().Objects();
  SceneObject& copy = original.GetBlueprint().Build(world, definition.parent, world.ActiveScene());
  if (definition.position) copy.GetTransform().SetPosition(*definition.position);
  if (definition.rotation) copy.GetTransform().SetRotation(*definition.rotation);
  try {
    if (definition.prepare) definition.prepare(copy);
  } catch (...) {
    Destroy(copy);  // it would otherwise stay forever, without any calls
    throw;
  }
  world.Awaken({&copy});
  return copy;
}

SceneObject& Instantiate(const Template& original, const Vector3& position, const Quaternion& rotation) {
  return Instantiate(original, {.position = position, .rotation = rotation});
}

SceneObject& Instantiate(const Template& original, SceneObject* parent) {
  return Instantiate(original, {.parent = parent});
}
