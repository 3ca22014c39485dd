#include "engine/render/particle_system.h"

#include <algorithm>

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/render/built_in.h"
#include "engine/render/draw_list.h"

namespace {
constexpr float WorldGravity = -9.81f;
}

void ParticleSystem::Describe(Description& d) {
  using P = ParticleSystem;
  Renderer::Describe(d);
  d.Field("rate", &P::rate).Field("startSpeed", &P::startSpeed).Field("lifeTime", &P::lifeTime);
  d.Field("duration", &P::duration).Field("cap", &P::cap);
  d.Field("startSize", &P::startSize).Field("endSize", &P::endSize);
  d.Field("startColour", &P::startColour).Field("endColour", &P::endColour);
  d.Field("gravity", &P::gravity).Field("variety", &P::variety);
  d.Field("shape", &P::shape).Field("angle", &P::angle).Field("radius", &P::radius);
  d.Field("looping", &P::looping).Field("playOnAwake", &P::playOnAwake).Field("inWorld", &P::inWorld);
  d.Field("mesh", &P::_mesh);
  d.Order({.late = 90});  // after all that moves the object
}
REGISTER_TYPE(ParticleSystem)

ParticleSystem::ParticleSystem() { castsShadows = false; }

void ParticleSystem::OnEnable() {
  Renderer::OnEnable();
  if (playOnAwake) Play();
}

void ParticleSystem::Play() {
  _emitting = true;
  _played = _due = 0;
}

void ParticleSystem::OnLateFrame() {
  const float seconds = GetApp().clock.Delta();
  const Vector3 pull = Vector3::Up * (WorldGravity * gravity);
  const Vector3 change = inWorld ? pull : Inverse(GetTransform().Rotation()) * pull;
  for (Particle& particle : _particles) {
    particle.age += seconds;
    particle.velocity += change * seconds;
    particle.position += particle.velocity * seconds;
  }
  std::erase_if(_particles, [](const Particle& particle) { return particle.age >= particle.lifeTime; });
  if (_emitting) Emit(seconds);
}

void ParticleSystem::Emit(float seconds) {
  const float left = looping ? seconds : std::min(seconds, duration - _played);
  _played += seconds;
  _due += std::max(rate * left, 0.0f);
  // Spread over the frame, so that a fast stream has no gaps.
  const float first = _due;
  for (; _due >= 1; _due -= 1) AddParticle(seconds * (_due - 1) / first);
  if (!looping && _played >= duration) _emitting = false;
}

void ParticleSystem::AddParticle(float age) {
  if (Count() >= cap) return;
  Random& random = GetApp().decoration;
  auto vary = [&](float value) { return value * (1 - random.Range(0.0f, variety)); };
  Vector3 from, direction;
  if (shape == ParticleShape::Sphere) {
    direction = random.OnUnitSphere();
    from = direction * radius;
  } else {
    const Vector2 at = random.InUnitDisc();
    const float tilt = std::tan(std::min(angle, 89.0f) * DegreesToRadians);
    from = Vector3{at.x, at.y, 0} * radius;
    direction = Normalised(Vector3{at.x * tilt, at.y * tilt, 1});
  }
  Particle particle;
  particle.velocity = direction * vary(startSpeed);
  particle.position = from;
  if (inWorld) {
    particle.position = GetTransform().TransformPoint(from);
    particle.velocity = GetTransform().TransformDirection(particle.velocity);
  }
  particle.position += particle.velocity * age;
  particle.age = age;
  particle.lifeTime = vary(lifeTime);
  particle.size = vary(1);
  particle.rotation =
      Quaternion::AngleAxis(random.Range(0.0f, 360.0f), _mesh ? random.OnUnitSphere() : Vector3::Forward);
  _particles.push_back(particle);
}

Matrix4 ParticleSystem::Space() const { return inWorld ? Matrix4() : GetTransform().LocalToWorld(); }

Box ParticleSystem::Bounds() const {
  const Matrix4 space = Space();
  Box bounds{GetTransform().Position(), {}};
  for (const Particle& particle : _particles) bounds.Grow(TransformPoint(space, particle.position));
  return bounds;
}

void ParticleSystem::Collect(DrawList& list) {
  if (_particles.empty()) return;
  BuiltIn& builtIn = GetApp().Part<BuiltIn>();
  Drawing drawing = Draw(_mesh ? *_mesh : builtIn.square);
  if (!drawing.material && !_mesh) drawing.material = &builtIn.spotMaterial;
  if (!_mesh) drawing.facing = Facing::Spot;
  drawing.anchor = GetTransform().Position();
  const Matrix4 space = Space();
  for (const Particle& particle : _particles) {
    const float part = particle.age / particle.lifeTime;
    const float size = particle.size * Lerp(startSize, endSize, part);
    drawing.matrix = space * Matrix4::TRS(particle.position, particle.rotation, Vector3::One * size);
    drawing.tint = Lerp(startColour, endColour, part);
    list.items.push_back(drawing);
  }
}
