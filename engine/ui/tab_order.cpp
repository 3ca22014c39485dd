#include "engine/ui/tab_order.h"

#include <algorithm>

#include "engine/object/app.h"
#include "engine/object/world.h"
#include "engine/render/camera.h"
#include "engine/render/screen.h"
#include "engine/ui/button_feel.h"
#include "engine/ui/canvas.h"
#include "engine/ui/pointers.h"
#include "engine/ui/rect_transform.h"

namespace {

// Leaves out the button's own scale. The chosen one pulses, and its place in the order must not depend on the moment.
Vector2 MiddleOf(SceneObject& button) {
  const Vector2 middle = button.Find<RectTransform>()->Middle();
  const Vector3 local = button.GetTransform().LocalPosition() + Vector3{middle.x, middle.y, 0};
  const Vector3 place = button.GetTransform().Parent()->TransformPoint(local);
  const Vector3 point = button.FindUp<Canvas>()->camera->WorldToScreen(place);
  return {point.x, point.y};
}

}  // namespace

std::vector<SceneObject*> TabOrder(App& app) {
  struct Button {
    Vector2 middle;
    SceneObject* object;
  };
  std::vector<Button> buttons;
  const Pointers& pointers = app.Part<Pointers>();
  for (ButtonFeel* feel : app.Objects().FindAll<ButtonFeel>()) {
    SceneObject& object = feel->GetObject();
    if (object.Find<ClickHandler>() && pointers.Reach(object)) buttons.push_back({MiddleOf(object), &object});
  }
  const float height = static_cast<float>(app.Part<Screen>().Height()) / 12;  // of a row
  std::ranges::stable_sort(buttons, std::greater(), [](const Button& one) { return one.middle.y; });
  for (auto row = buttons.begin(); row != buttons.end();) {
    const float bottom = row->middle.y - height;
    const auto end = std::find_if(row, buttons.end(), [=](const Button& one) { return one.middle.y < bottom; });
    std::stable_sort(row, end, [](const Button& a, const Button& b) { return a.middle.x < b.middle.x; });
    row = end;
  }
  std::vector<SceneObject*> order;
  for (const Button& button : buttons) order.push_back(button.object);
  return order;
}
