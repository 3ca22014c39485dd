#include "engine/ui/canvas_group.h"

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/ui/canvases.h"

void CanvasGroup::Describe(Description& d) {
  d.Field("alpha", &CanvasGroup::_alpha).Field("interactable", &CanvasGroup::_interactable);
  d.Field("blocksRays", &CanvasGroup::_blocksRays);
}
REGISTER_TYPE(CanvasGroup)
REGISTER_TYPE(ClipArea)
REGISTER_TYPE(OnTop)

void CanvasGroup::SetAlpha(float alpha) {
  if (alpha == _alpha) return;
  _alpha = alpha;
  GetApp().Part<Canvases>().CountElement();
}

void CanvasGroup::SetBlocksRays(bool on) {
  if (on == _blocksRays) return;
  _blocksRays = on;
  GetApp().Part<Canvases>().CountElement();
}

void CanvasGroup::OnEnable() { GetApp().Part<Canvases>().CountElement(); }
void CanvasGroup::OnDisable() { GetApp().Part<Canvases>().CountElement(); }
