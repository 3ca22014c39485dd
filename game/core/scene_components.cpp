#include "game/core/scene_components.h"

#include <map>

#include "engine/input/input.h"
#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/object/world.h"
#include "engine/physics/physics.h"
#include "engine/render/camera.h"
#include "engine/render/graphics.h"
#include "engine/render/screen.h"
#include "engine/ui/canvases.h"
#include "engine/ui/rect_transform.h"
#include "engine/ui/screen_element.h"
#include "game/core/string_extensions.h"

REGISTER_TYPE(SimpleWorldSpaceGrid)
REGISTER_TYPE(LayerForAll)
REGISTER_TYPE(PersistentObjectInstantiator)
REGISTER_TYPE(DisableCameras)
REGISTER_TYPE(QuitOnEscapeOrBack)
REGISTER_TYPE(PlatformEnabler)
REGISTER_TYPE(UnscaledTimeParticle)
REGISTER_TYPE(ObjectContext)

void LayerForAll::Describe(Description& d) { d.Order({.create = -100}); }
void LayerForAll::OnCreate() { SetLayerOfTree(GetObject(), GetObject().Layer()); }

void SimpleWorldSpaceGrid::Describe(Description& d) {
  FIELDS(d, SimpleWorldSpaceGrid, _spacing);
  d.Operation("RefreshGrid", &SimpleWorldSpaceGrid::RefreshGrid);
}

void SimpleWorldSpaceGrid::RefreshGrid() {
  const auto& children = GetObject().Children();
  GetTransform().SetLocalPosition(Vector3::Left * (_spacing * children.size() * 0.5f - _spacing * 0.5f));
  for (size_t i = 0; i < children.size(); ++i) {
    Transform& child = children[i]->GetTransform();
    child.SetLocalPosition(Vector3::Right * (_spacing * i));
    child.SetRotation(Quaternion::Identity);
  }
}

void PersistentObjectInstantiator::Describe(Description& d) { FIELDS(d, PersistentObjectInstantiator, _templates); }

namespace {
PerApp<std::map<std::string, Ref<SceneObject>>> _instances;  // by the template's path
}

void PersistentObjectInstantiator::OnStart() {
  for (auto& original : _templates) {
    if (!original || _instances->contains(original->Path())) continue;
    SceneObject& copy = Instantiate(*original, {.position = Vector3::Zero});
    MakePersistent(copy);
    _instances->emplace(original->Path(), copy);
  }
}

void DisableCameras::Hide(Camera& camera) {
  _hidden.emplace_back(camera, camera.IsEnabled());
  camera.SetEnabled(false);
}

void DisableCameras::OnEnable() {
  if (Camera* main = GetApp().Part<Graphics>().MainCamera()) Hide(*main);
  for (Camera* camera : GetApp().Part<Graphics>().Cameras()) {
    if (FastCompare(camera->GetObject().Name(), "3d Menu Camera")) Hide(*camera);
  }
}

void DisableCameras::OnDisable() {
  for (auto& [camera, wasEnabled] : std::exchange(_hidden, {})) {
    if (camera) camera->SetEnabled(wasEnabled);
  }
}

namespace {
PerApp<Ref<SceneObject>> modalChecker;
PerApp<bool> modalInit(false);
}  // namespace

void MetaNotInModal::Init() {
  if (modalInit) return;
  App& app = App::Current();
  SceneObject* canvas = app.Objects().FindNamed("Canvas Menu");
  if (!canvas) return app.log.Warning("There is no \"Canvas Menu\" to watch for covering screens");
  modalInit = true;
  SceneObject& checker = SceneObject::Create("Modal Checker");
  checker.SetParent(canvas, false);
  checker.SetFirstSibling();
  checker.SetTag("clickthroughui");
  checker.SetLayer(app.Part<Physics>().GetLayers().Number("UI"));
  auto& rectangle = checker.Add<RectTransform>();
  rectangle.SetAnchors({0, 0}, {1, 1});
  rectangle.SetSizeDelta({0, 0});
  checker.Add<ClickArea>();
  modalChecker = checker;
}

bool MetaNotInModal::AreWeInModal() {
  if (!modalInit) {
    Init();
    return true;
  }
  App& app = App::Current();
  const auto hits = app.Part<Canvases>().HitsAt({1, static_cast<float>(app.Part<Screen>().Height() / 2)});
  return hits.size() != 1 || *modalChecker != hits[0];
}

void QuitOnEscapeOrBack::OnFrame() {
  if (GetApp().Part<Input>().WasPressed(Key::Escape)) GetApp().Quit();
}

const EnumMembers& MembersOf(PlatformEnabler::Platform) {
  static const EnumMembers members{{"iOS", 0}, {"Android", 1}, {"None", 2}};
  return members;
}

void PlatformEnabler::Describe(Description& d) { FIELDS(d, PlatformEnabler, _platform); }

void ObjectContext::Describe(Description& d) { FIELDS(d, ObjectContext, key, value); }
