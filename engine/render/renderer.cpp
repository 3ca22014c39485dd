#include "engine/render/renderer.h"

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/render/atmosphere.h"
#include "engine/render/draw_list.h"
#include "engine/render/graphics.h"

void Renderer::Describe(Description& d) {
  d.Field("materials", &Renderer::_materials).Field("values", &Renderer::_values);
  FIELDS(d, Renderer, castsShadows, receivesShadows, order);
  d.ForShow();
}

void Renderer::OnEnable() {
  Graphics& graphics = GetApp().Part<Graphics>();
  _place = static_cast<int>(graphics._renderers.size());
  graphics._renderers.push_back(this);
  _atmosphere = graphics.AtmosphereAbove(GetObject());
}

void Renderer::OnDisable() {
  auto& all = GetApp().Part<Graphics>()._renderers;
  all[_place] = all.back();
  all[_place]->_place = _place;
  all.pop_back();
  _place = -1;
}

Drawing Renderer::Draw(Mesh& mesh, int part) const {
  Drawing drawing;
  drawing.mesh = &mesh;
  drawing.part = part;
  if (!_materials.empty()) drawing.material = _materials[std::min<size_t>(part, _materials.size() - 1)].Get();
  if (!_values.IsEmpty()) drawing.own = &_values;
  drawing.layer = GetObject().Layer();
  drawing.order = order;
  drawing.castsShadows = castsShadows;
  drawing.receivesShadows = receivesShadows;
  drawing.outline = outline;
  return drawing;
}

bool Renderer::IsPlain() const {
  return _place >= 0 && !outline && receivesShadows && _materials.empty() && _values.IsEmpty();
}

Palette* Renderer::OwnPalette() const { return _atmosphere ? _atmosphere->palette.Get() : nullptr; }

void MeshRenderer::Describe(Description& d) {
  Renderer::Describe(d);
  d.Field("mesh", &MeshRenderer::_mesh);
}
REGISTER_TYPE(MeshRenderer)

const Matrix4& MeshRenderer::Place() const {
  if (_moved) _matrix = GetTransform().LocalToWorld();
  _moved = false;
  return _matrix;
}

Box MeshRenderer::Bounds() const {
  return _mesh ? Around(_mesh->Bounds(), Place()) : Box{GetTransform().Position(), {}};
}

void MeshRenderer::OnEnable() {
  Renderer::OnEnable();
  OnMoved();
}

void MeshRenderer::OnMoved() {
  _moved = true;
  _movedAt = GetApp().clock.FrameCount();
}

void MeshRenderer::SetMesh(Mesh* mesh) {
  _mesh = mesh;
  OnMoved();
}

bool MeshRenderer::IsStill() const {
  constexpr int Frames = 10, Scenery = 0;  // other layers are for things that move
  return IsPlain() && _mesh && GetObject().Layer() == Scenery && GetApp().clock.FrameCount() - _movedAt >= Frames;
}

void MeshRenderer::Collect(DrawList& list) {
  Mesh* mesh = _mesh.Get();
  if (!mesh || _isJoined) return;
  if (!_isRestless && IsStill()) list.still.push_back(this);
  for (size_t part = 0; part < mesh->Parts().size(); ++part) {
    Drawing drawing = Draw(*mesh, static_cast<int>(part));
    drawing.matrix = Place();
    list.items.push_back(drawing);
  }
}
