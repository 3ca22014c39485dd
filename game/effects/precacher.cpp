#include "game/effects/precacher.h"

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/render/built_in.h"
#include "engine/render/graphics.h"
#include "engine/render/particle_system.h"
#include "engine/render/sheet.h"
#include "engine/ui/image.h"

REGISTER_TYPE(Precacher)

namespace {

PerApp<bool> hasPrecached;

// Where a look has no mesh, its material is what counts.
Mesh& MeshOf(const Renderer& renderer) {
  Mesh* mesh = nullptr;
  if (auto* solid = dynamic_cast<const MeshRenderer*>(&renderer)) mesh = solid->GetMesh();
  if (auto* particles = dynamic_cast<const ParticleSystem*>(&renderer)) mesh = particles->GetMesh();
  return mesh ? *mesh : renderer.GetApp().Part<BuiltIn>().square;
}

}  // namespace

void Precacher::Describe(Description& d) { d.Field("_templateObjects", &Precacher::_templateObjects); }

// Nothing below an inactive object comes to life: only its looks are drawn, too small to be seen.
void Precacher::OnStart() {
  if (*hasPrecached) return;
  *hasPrecached = true;
  GetApp().log.Info("Precaching objects");
  SceneObject& holder = SceneObject::Create("precached");
  holder.SetActive(false);
  Graphics& graphics = GetApp().Part<Graphics>();
  const Matrix4 nowhere = Matrix4::TRS(Vector3::Zero, Quaternion::Identity, Vector3::Zero);
  for (auto& original : _templateObjects) {
    if (!original) continue;
    const SceneObject& copy = Instantiate(*original, &holder);
    for (const Image* image : copy.FindAllDown<Image>(SceneObject::Search::All)) {
      if (image->Picture()) GetApp().Part<Sheet>().PlaceOf(*image->Picture());
    }
    for (const Renderer* renderer : copy.FindAllDown<Renderer>(SceneObject::Search::All)) {
      Mesh& mesh = MeshOf(*renderer);
      for (int part = 0; part < static_cast<int>(mesh.Parts().size()); ++part) {
        graphics.DrawMesh(mesh, part, renderer->GetMaterial(), nowhere, GetObject().Layer(), renderer->Values());
      }
    }
  }
  GetApp().log.Info("Destroying cache");
  Destroy(holder);
}
