#include "engine/ui/canvas.h"

#include <bit>

#include "engine/input/input.h"
#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/render/camera.h"
#include "engine/render/draw_list.h"
#include "engine/render/screen.h"
#include "engine/ui/canvas_group.h"
#include "engine/ui/canvas_painter.h"
#include "engine/ui/canvases.h"
#include "engine/ui/pointers.h"
#include "engine/ui/rect_transform.h"
#include "engine/ui/screen_element.h"

void Canvas::Describe(Description& d) {
  FIELDS(d, Canvas, order, camera, distance, reference, match);
  d.Order({.create = -200, .frame = -200, .late = 1000});  // cameras may move until the late-frame callbacks are over
  d.ForShow();
}
REGISTER_TYPE(Canvas)

struct Canvas::Chunk {
  explicit Chunk(App& app) : painter(app) {}
  CanvasPainter painter;
  uint64_t state = 0;
};

Canvas::Canvas() { castsShadows = false; }
Canvas::~Canvas() = default;

void Canvas::OnEnable() {
  Renderer::OnEnable();
  GetApp().Part<Pointers>();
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
  const bool isUpright = pixels.y > pixels.x && reference.x > reference.y;
  const Vector2 size = isUpright ? Vector2{reference.y, reference.x} : reference;
  float pixelsPerUnit = std::pow(pixels.x / size.x, 1 - match) * std::pow(pixels.y / size.y, match);
  pixelsPerUnit = std::min(pixelsPerUnit, pixels.x / size.x);  // neither long phones nor tablets cut off its sides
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

// ---- Its elements

const std::vector<Canvas::Shown>& Canvas::ShownElements() {
  Fit();
  const Canvases& canvases = GetApp().Part<Canvases>();
  if (_shownAt != canvases.Elements()) {
    _shownAt = canvases.Elements();
    _shown.clear();
    Raised raised;
    Visit(GetObject(), {nullptr, {}, 1, true}, raised);
    for (size_t i = 0; i < raised.size(); ++i) {
      const auto [object, state] = raised[i];  // it may contain others
      Visit(*object, state, raised, true);
    }
  }
  return _shown;
}

void Canvas::Visit(const SceneObject& object, Shown state, Raised& raised, bool isRaised) {
  if (!object.IsActiveInScene()) return;
  if (const auto* rectangle = object.Find<RectTransform>()) {
    rectangle->Update();
    const RectTransform::Parts& parts = rectangle->GetParts();
    if (parts.isOnTop && !isRaised) {
      state.clips.clear();
      raised.emplace_back(&object, state);
      return;
    }
    if (parts.group && parts.group->IsEnabled()) {
      state.alpha *= parts.group->Alpha();
      state.takesHits &= parts.group->BlocksRays();
    }
    for (ScreenElement* element : parts.elements) {
      state.element = element;
      if (element->IsEnabled()) _shown.push_back(state);
    }
    if (parts.clip) state.clips.push_back(rectangle);
  }
  for (const SceneObject* child : object.Children()) Visit(*child, state, raised);
}

// Hash of everything that affects how these elements look and where they are.
uint64_t Canvas::StateOf(size_t first, size_t end) const {
  uint64_t state = end - first;
  auto add = [&](uint64_t part) { state = (state ^ part) * 0x9e3779b97f4a7c15 + (state >> 29); };
  for (size_t i = first; i < end; ++i) {
    const Shown& one = _shown[i];
    add(static_cast<uint64_t>(one.element->InstanceId()) << 32 | static_cast<uint32_t>(one.element->_changes));
    add(static_cast<uint64_t>(one.element->Rectangle()->_changes) << 32 | std::bit_cast<uint32_t>(one.alpha));
    for (const RectTransform* clip : one.clips) add(static_cast<uint64_t>(clip->_changes));
  }
  return state;
}

void Canvas::Collect(DrawList& list) {
  const int looks = GetApp().Part<Canvases>().Looks();
  const auto& elements = ShownElements();
  while (_chunks.size() * ChunkSize < elements.size()) _chunks.push_back(std::make_unique<Chunk>(GetApp()));
  int place = (order - 1) * OrdersPerCanvas + 1;
  for (size_t i = 0; i * ChunkSize < elements.size(); ++i) {
    Chunk& chunk = *_chunks[i];
    const size_t first = i * ChunkSize, end = std::min(first + ChunkSize, elements.size());
    const uint64_t state = _drawnAt == looks ? chunk.state : StateOf(first, end);
    if (state != chunk.state || chunk.painter.IsOutdated()) {
      chunk.state = state;
      chunk.painter.Begin(GetTransform());
      for (size_t k = first; k < end; ++k) {
        const Shown& one = elements[k];
        if (one.alpha <= 0) continue;
        chunk.painter.Enter(one.element->GetTransform(), one.alpha, one.clips);
        one.element->Draw(chunk.painter);
      }
      chunk.painter.Finish();
    }
    place = chunk.painter.Collect(list, GetTransform(), place, GetObject().Layer());
  }
  _drawnAt = looks;
}

void Canvas::AddHits(const Vector2& screenPoint, std::vector<SceneObject*>& hits) {
  const auto& elements = ShownElements();
  auto covers = [&](const RectTransform& rectangle) {
    const auto local = ScreenToLocal(rectangle, screenPoint, camera.Get());
    return local && rectangle.Contains(*local);
  };
  for (size_t i = elements.size(); i-- > 0;) {
    const Shown& one = elements[i];
    SceneObject& object = one.element->GetObject();
    if (!one.takesHits || !one.element->takesHits || (!hits.empty() && hits.back() == &object)) continue;
    if (covers(*one.element->Rectangle()) &&
        std::all_of(one.clips.begin(), one.clips.end(), [&](auto* clip) { return covers(*clip); })) {
      hits.push_back(&object);
    }
  }
}

// ---- All canvases of an App

Canvases::Canvases(App& app) {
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
