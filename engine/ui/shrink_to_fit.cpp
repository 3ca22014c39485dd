#include "engine/ui/shrink_to_fit.h"

#include <algorithm>

#include "engine/object/describe.h"
#include "engine/object/scene_object.h"
#include "engine/ui/rect_transform.h"

REGISTER_TYPE(ShrinkToFit)

void ShrinkToFit::OnFrame() {
  const auto* own = GetObject().Find<RectTransform>();
  const Transform* parent = GetTransform().Parent();
  const auto* room = parent ? parent->Object().Find<RectTransform>() : nullptr;
  if (own && room) GetTransform().SetLocalScale(Vector3::One * std::min(room->Size().x / own->Size().x, 1.0f));
}
