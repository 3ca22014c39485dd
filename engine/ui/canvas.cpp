#include "engine/ui/canvas.h"

#include "engine/input/input.h"
#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/render/camera.h"
#include "engine/render/draw_list.h"
#include "engine/render/screen.h"
#include "engine/ui/canvases.h"
#include "engine/ui/rect_transform.h"
#include "engine/ui/screen_element.h"

namespace {

// All enabled elements from the lowest to the topmost.
template <class F>
void Visit(const SceneObject& object, F call) {
  if (!object.IsActiveInScene()) return;
  for (auto& component : object.Components()) {
    auto* element = dynamic_cast<ScreenElement*>(component.get());
    if (element && element->IsEnabled() && element->Rectangle()) call(*element);
  }
  for (const SceneObject* child : object.Children()) Visit(*child, call);
}

}  // namespace

void Canvas::Describe(Description& d) {
  d.Field("order", &Canvas::order).Field("camera", &Canvas::camera).Field("distance", &Canvas::distance);
  d.Field("reference", &Canvas::reference).Field("match", &Canvas::match);
  d.Order({.create = -200, .frame = -200, .late = 1000});  // cameras may move until the late-frame calls are over
}
REGISTER_TYPE(Canvas)

void Canvas::OnEnable() {
  Renderer::OnEnable();
  GetApp().Part<Canvases>()._all.push_back(this);
}

void Canvas::OnDisable() {
  Renderer::OnDisable();
  std::erase(GetApp().Part<Canvases>()._all, this);
}

void Canvas::Fit() {
  auto* rectangle = GetObject().Find<RectTransform>();
  if (!camera || !rectangle) return;
  const Screen& screen = GetApp().Part<Screen>();
  const Vector2 pixels{static_cast<float>(screen.Width()), static_cast<float>(screen.Height())};
  const float pixelsPerUnit = std::pow(pixels.x / reference.x, 1 - match) * std::pow(pixels.y / reference.y, match);
  rectangle->SetSizeDelta(pixels / pixelsPerUnit);

  const Vector2& pivot = rectangle->Pivot();
  const float height = Distance(camera->ViewportToWorld({0, 0, distance}), camera->ViewportToWorld({0, 1, distance}));
  Transform& place = GetTransform();
  place.SetPose(camera->ViewportToWorld({pivot.x, pivot.y, distance}), camera->GetTransform().Rotation());
  place.SetScale(Vector3::One * (height / rectangle->Size().y));
}

Box Canvas::Bounds() const {
  const auto* rectangle = GetObject().Find<RectTransform>();
  if (!rectangle) return {GetTransform().Position(), {}};
  const Vector2 half = rectangle->Size() / 2, centre = rectangle->Min() + half;
  return Around({{centre.x, centre.y, 0}, {half.x, half.y, 0}}, GetTransform().LocalToWorld());
}

void Canvas::Collect(DrawList& list) {
  int place = (order - 1) * OrdersPerCanvas;
  Visit(GetObject(), [&](ScreenElement& element) {
    const size_t first = list.items.size();
    element.Collect(list);
    ++place;
    for (size_t i = first; i < list.items.size(); ++i) {
      list.items[i].order = place;
      list.items[i].layer = element.GetObject().Layer();
    }
  });
}

void Canvas::AddHits(const Vector2& screenPoint, std::vector<SceneObject*>& hits) {
  Fit();
  std::vector<SceneObject*> found;
  Visit(GetObject(), [&](ScreenElement& element) {
    if (!element.takesHits || (!found.empty() && found.back() == &element.GetObject())) return;
    const auto local = ScreenToLocal(*element.Rectangle(), screenPoint, camera.Get());
    if (local && element.Rectangle()->Contains(*local)) found.push_back(&element.GetObject());
  });
  hits.insert(hits.end(), found.rbegin(), found.rend());
}

// ---- All canvases of an App

Canvases::Canvases(App& app) {
  std::vector<Vertex> corners(4);
  for (int i = 0; i < 4; ++i) {
    corners[i].uv = {static_cast<float>(i & 1), static_cast<float>(i >> 1)};
    corners[i].position = {corners[i].uv.x, corners[i].uv.y, 0};
    corners[i].normal = Vector3::Back;
  }
  _square.Set(corners, {0, 2, 1, 1, 2, 3});
  app.Part<Input>().SetCover([this](const Vector2& point) { return !HitsAt(point).empty(); });
}

std::vector<SceneObject*> Canvases::HitsAt(const Vector2& screenPoint) const {
  std::vector<Canvas*> sorted = _all;
  auto rank = [](const Canvas* one) {
    return std::tuple(one->camera ? one->camera->depth : 0, one->order, one->InstanceId());
  };
  std::sort(sorted.begin(), sorted.end(), [&](Canvas* a, Canvas* b) { return rank(a) > rank(b); });
  std::vector<SceneObject*> hits;
  for (Canvas* canvas : sorted) canvas->AddHits(screenPoint, hits);
  return hits;
}
