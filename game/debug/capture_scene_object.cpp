#include "game/debug/capture_scene_object.h"

#include <algorithm>

#include "engine/content/assets.h"
#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/object/scene_object.h"
#include "engine/render/camera.h"
#include "engine/render/graphics.h"
#include "engine/render/renderer.h"

REGISTER_TYPE(CaptureSceneObject)

void CaptureSceneObject::Describe(Description& d) { FIELDS(d, CaptureSceneObject, _camera); }

namespace {

void LeaveOut(SceneObject& object, const std::string& filter) {
  if (object.Name().find(filter) != std::string::npos) object.SetActive(false);
  for (SceneObject* child : object.Children()) LeaveOut(*child, filter);
}

// Removes the white background from antialiased edges, which will be blended with another one.
void RemoveWhite(Picture& picture) {
  for (size_t i = 0; i < picture.pixels.size(); i += 4) {
    uint8_t* pixel = &picture.pixels[i];
    const int opacity = pixel[3];
    if (opacity == 0 || opacity == 255) continue;
    for (int part = 0; part < 3; ++part) {
      pixel[part] = static_cast<uint8_t>(std::clamp(255 - (255 - pixel[part]) * 255 / opacity, 0, 255));
    }
  }
}

}  // namespace

void CaptureSceneObject::Capture(const std::string& path, const Template& go, const std::string& filter) {
  const auto studio = go.GetApp().Part<Assets>().Load<Template>("templates/tools/capture-studio");
  if (!studio) return;
  auto& capture = *Instantiate(*studio).Find<CaptureSceneObject>();
  capture.Place(go, filter);
  capture.Start(capture.Save(path));
}

void CaptureSceneObject::Place(const Template& go, const std::string& filter) {
  SceneObject& copy = Instantiate(go, &GetObject());
  copy.GetTransform().SetPose(Vector3::Zero, Quaternion::FromEuler({15, 32, 0}));
  SetLayerOfTree(copy, GetObject().Layer());
  if (!filter.empty()) LeaveOut(copy, filter);
  Box bounds;
  for (const Renderer* renderer : copy.FindAllDown<Renderer>()) bounds.Grow(renderer->Bounds());
  Frame(bounds);
}

// The camera looks along the world's z axis.
void CaptureSceneObject::Frame(const Box& bounds) {
  constexpr float Distance = 10;  // metres in front of it
  _target.isFine = true;
  _camera->target = &_target;
  _camera->size = std::max(bounds.extents.x, bounds.extents.y);
  _camera->GetTransform().SetPosition(bounds.centre + Vector3::Forward * (bounds.extents.z + Distance));
}

Routine CaptureSceneObject::Save(std::string path) {
  co_await EndOfFrame();
  Picture picture = GetApp().Part<Graphics>().Read(_target);
  RemoveWhite(picture);
  if (!picture.SavePng(path)) GetApp().log.Error("cannot write " + path);
  Destroy(GetObject());
}
