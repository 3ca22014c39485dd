#include "engine/render/silhouette.h"

#include "engine/object/describe.h"
#include "engine/render/renderer.h"

void Silhouette::Describe(Description& d) { d.Field("joins", &Silhouette::_joins).ForShow(); }
REGISTER_TYPE(Silhouette)

void Silhouette::SetOutline(int number) {
  for (MeshRenderer* renderer : GetObject().FindAllDown<MeshRenderer>(SceneObject::Search::All)) {
    renderer->outline = static_cast<uint8_t>(number);
  }
}
