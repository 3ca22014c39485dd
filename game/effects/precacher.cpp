#include "game/effects/precacher.h"

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/render/graphics.h"
#include "engine/render/renderer.h"

REGISTER_TYPE(Precacher)

namespace {
PerApp<bool> hasPrecached;
}

void Precacher::Describe(Description& d) { d.Field("_templateObjects", &Precacher::_templateObjects); }

// Nothing below an inactive object comes to life: only its looks are drawn.
void Precacher::OnStart() {
  if (*hasPrecached) return;
  *hasPrecached = true;
  GetApp().log.Info("Precaching objects");
  SceneObject& holder = SceneObject::Create("precached");
  holder.SetActive(false);
  Graphics& graphics = GetApp().Part<Graphics>();
  for (auto& original : _templateObjects) {
    if (!original) continue;
    for (const MeshRenderer* renderer :
         Instantiate(*original, &holder).FindAllDown<MeshRenderer>(SceneObject::Search::All)) {
      Mesh* mesh = renderer->GetMesh();
      for (int part = 0; mesh && part < static_cast<int>(mesh->Parts().size()); ++part) {
        graphics.DrawMesh(*mesh, part, renderer->GetMaterial(), Matrix4(), GetObject().Layer(), renderer->Values());
      }
    }
  }
  GetApp().log.Info("Destroying cache");
  Destroy(holder);
}
