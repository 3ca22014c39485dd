#include "tests/support/app_test.h"

#include "engine/content/assets.h"
#include "engine/content/blueprint.h"
#include "engine/object/record_text.h"
#include "engine/object/world.h"

namespace {

SceneObject& Build(App& app, const Table& written) {
  App::Scope scope(app);
  auto& assets = app.Part<Assets>();
  const Blueprint blueprint(assets, ReadTemplate(assets, "an object of the test", "object", written));
  World& world = app.Objects();
  SceneObject& object = blueprint.Build(world, nullptr, world.ActiveScene());
  world.Awaken({&object});
  return object;
}

}  // namespace

SceneObject& MakeObject(App& app, const std::string& written) { return Build(app, ValueFromText(written).As<Table>()); }

Component& Make(App& app, const TypeInfo& type, const std::string& fields) {
  Table component = ValueFromText(fields).As<Table>();
  component.Set("type", type.name);
  SceneObject& object = Build(app, {{"name", type.name}, {"components", Value::Array{component}}});
  return *object.Components().front();
}
