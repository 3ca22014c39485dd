#include "engine/render/particle_system.h"

#include <algorithm>

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/render/built_in.h"

namespace {
constexpr float WorldGravity = -9.81f;
constexpr float MaxStep = 0.05f;  // seconds, for SkipAhead
}  // namespace

void ParticleSystem::Describe(Description& d) {
  using P = ParticleSystem;
  Renderer::Describe(d);
  FIELDS(d, P, burst, rate, startSpeed, lifeTime, delay, duration, cap, startSize, endSize);
  d.Field("growth", &P::_growth);
  FIELDS(d, P, startColour, endColour);
  d.Field("colours", &P::_colours).Field("variants", &P::_variants);
  FIELDS(d, P, gravity, drag, bounce, variety, spin, stretch, shape, angle, radius, glows, anyRotation, startRotation,
         looping, playOnAwake, inWorld);
  d.Field("mesh", &P::_mesh);
  d.Order({.late = 90}).ForShow();  // after all that moves the object
}
REGISTER_TYPE(ParticleSystem)

ParticleSystem::ParticleSystem() { castsShadows = false; }

void ParticleSystem::OnEnable() {
  Renderer::OnEnable();
  if (playOnAwake) Play();
}

void ParticleSystem::Play() {
  _emitting = true;
  _played = -delay;
  _due = static_cast<float>(burst);
  _lastPlace = GetTransform().Position();
}

void ParticleSystem::OnLateFrame() { Advance(GetApp().clock.Delta()); }

void ParticleSystem::SkipAhead(float seconds) {
  for (; seconds > 0; seconds -= MaxStep) Advance(std::min(seconds, MaxStep));
}

// ---- Simulation

void ParticleSystem::Advance(float seconds) {
  if (!IsPlaying()) return;
  Move(seconds);
  if (_emitting) Emit(seconds);
  _lastPlace = GetTransform().Position();
}

void ParticleSystem::Move(float seconds) {
  const Vector3 pull = Vector3::Up * (WorldGravity * gravity);
  const Vector3 change = (inWorld ? pull : Inverse(GetTransform().Rotation()) * pull) * seconds;
  const float kept = std::exp(-drag * seconds), floor = inWorld ? _floor : 0;
  const Vector3 axis = _mesh ? Vector3::Right : Vector3::Forward;
  for (Particle& particle : _particles) {
    particle.age += seconds;
    particle.velocity = (particle.velocity + change) * kept;
    particle.position += particle.velocity * seconds;
    if (particle.spin != 0) {
      particle.rotation = particle.rotation * Quaternion::AngleAxis(particle.spin * seconds, axis);
    }
    if (bounce < 0 || particle.position.y > floor || particle.velocity.y > 0) continue;
    particle.position.y = floor;
    particle.velocity = Scale(particle.velocity, {0.6f, -bounce, 0.6f});
    particle.spin *= 0.6f;
  }
  std::erase_if(_particles, [](const Particle& particle) { return particle.age >= particle.lifeTime; });
}

void ParticleSystem::Emit(float seconds) {
  const float before = std::max(_played, 0.0f);
  _played += seconds;
  if (_played < 0) return;
  const float left = looping ? _played - before : std::min(_played, duration) - before;
  if (before == 0) _floor = GetTransform().Position().y;
  const auto atOnce = static_cast<int>(_due);
  _due = std::min(_due + std::max(rate * left, 0.0f), static_cast<float>(cap));
  // Spread over the frame, so that a fast stream has no gaps.
  const float first = _due;
  for (int i = 0; _due >= 1; _due -= 1, ++i) {
    const float part = i < atOnce ? 0 : (_due - 1) / first;
    AddParticle(seconds * part, part);
  }
  if (!looping && _played >= duration) _emitting = false;
}

void ParticleSystem::AddParticle(float age, float part) {
  if (Count() >= cap) return;
  Random& random = GetApp().decoration;
  auto vary = [&](float value) { return value * (1 - random.Range(0.0f, variety)); };
  Vector3 from, direction;
  if (shape == ParticleShape::Sphere) {
    direction = random.OnUnitSphere();
    from = direction * radius;
  } else {
    const Vector2 at = shape == ParticleShape::Ring ? Normalised(random.InUnitDisc()) : random.InUnitDisc();
    const float tilt = std::tan(std::min(angle, 89.0f) * DegreesToRadians);
    from = Vector3{at.x, at.y, 0} * radius;
    direction =
        shape == ParticleShape::Ring ? Vector3{at.x, at.y, 0} : Normalised(Vector3{at.x * tilt, at.y * tilt, 1});
  }
  Particle particle;
  particle.velocity = direction * vary(startSpeed);
  particle.position = from;
  if (inWorld) {
    particle.position = GetTransform().TransformPoint(from) + (_lastPlace - GetTransform().Position()) * part;
    particle.velocity = GetTransform().TransformDirection(particle.velocity);
  }
  const float scale = inWorld ? GetTransform().Scale().x : 1;  // a larger object throws larger things farther
  particle.velocity *= scale;
  particle.position += particle.velocity * age;
  particle.age = age;
  particle.lifeTime = vary(lifeTime);
  particle.size = vary(scale);
  particle.rotation = startRotation;
  if (anyRotation) {
    particle.rotation =
        Quaternion::AngleAxis(random.Range(0.0f, 360.0f), _mesh ? random.OnUnitSphere() : Vector3::Forward);
  }
  if (spin != 0) particle.spin = random.Range(-spin, spin);
  if (!_variants.empty()) particle.tint = _variants[random.Range(0, static_cast<int>(_variants.size()))];
  _particles.push_back(particle);
}

// ---- Drawing

Matrix4 ParticleSystem::Space() const { return inWorld ? Matrix4() : GetTransform().LocalToWorld(); }

Box ParticleSystem::Bounds() const {
  const Matrix4 space = Space();
  Box bounds{GetTransform().Position(), {}};
  for (const Particle& particle : _particles) bounds.Grow(TransformPoint(space, particle.position));
  return bounds;
}

ParticleSystem::Look ParticleSystem::LookAt(float part) const {
  Look look;
  look.size = _growth.KeyCount() ? startSize * _growth.Evaluate(part) : Lerp(startSize, endSize, part);
  if (_colours.empty()) {
    look.colour = Lerp(startColour, endColour, part);
  } else {
    const float at = part * static_cast<float>(_colours.size() - 1);
    const size_t first = std::min(static_cast<size_t>(at), _colours.size() - 1);
    look.colour =
        Lerp(_colours[first], _colours[std::min(first + 1, _colours.size() - 1)], at - static_cast<float>(first));
  }
  return look;
}

Copy ParticleSystem::Place(const Particle& particle, const Look& look) const {
  const Vector3& p = particle.position;
  const float size = particle.size * look.size;
  Vector3 x, y, z;
  if (stretch > 0) {  // z is its direction and length, x its width
    x = {size, 0, 0};
    z = particle.velocity * stretch;
  } else {
    x = particle.rotation * Vector3{size, 0, 0};
    y = particle.rotation * Vector3{0, size, 0};
    z = _mesh ? particle.rotation * Vector3{0, 0, size} : Vector3();
  }
  return {{{x.x, y.x, z.x, p.x}, {x.y, y.y, z.y, p.y}, {x.z, y.z, z.z, p.z}}, look.colour * particle.tint};
}

void ParticleSystem::Collect(DrawList& list) {
  if (_particles.empty()) return;
  for (int i = 0; i <= Steps; ++i) _looks[i] = LookAt(static_cast<float>(i) / Steps);
  const Matrix4 space = Space();
  _copies.clear();
  _copies.reserve(_particles.size());
  Vector3 least{1e9f, 1e9f, 1e9f}, most = -least;
  float largest = 0;  // how far one may reach from its middle
  for (const Particle& particle : _particles) {
    const Look& look = _looks[static_cast<size_t>(Clamp01(particle.age / particle.lifeTime) * Steps)];
    Copy copy = Place(particle, look);
    if (!inWorld) {
      Vector4(&rows)[3] = copy.rows;
      const float* m = space.m;
      const Vector4 old[] = {rows[0], rows[1], rows[2]};
      for (int i = 0; i < 3; ++i) {
        rows[i] = old[0] * m[i] + old[1] * m[4 + i] + old[2] * m[8 + i];
        rows[i].w += m[12 + i];
      }
    }
    const Vector3 at{copy.rows[0].w, copy.rows[1].w, copy.rows[2].w};
    least = {std::min(least.x, at.x), std::min(least.y, at.y), std::min(least.z, at.z)};
    most = {std::max(most.x, at.x), std::max(most.y, at.y), std::max(most.z, at.z)};
    largest =
        std::max(largest, look.size + stretch * (std::fabs(particle.velocity.x) + std::fabs(particle.velocity.z)));
    _copies.push_back(copy);
  }

  BuiltIn& builtIn = GetApp().Part<BuiltIn>();
  Drawing drawing = Draw(_mesh ? *_mesh : stretch > 0 ? builtIn.streak : builtIn.square);
  if (!drawing.material && !_mesh) drawing.material = glows ? &builtIn.glowMaterial : &builtIn.spotMaterial;
  if (!_mesh) drawing.facing = stretch > 0 ? Facing::Streak : Facing::Spot;
  drawing.copies = _copies;
  drawing.bounds = Box::FromMinMax(least - Vector3::One * largest, most + Vector3::One * largest);
  drawing.anchor = GetTransform().Position();
  list.items.push_back(drawing);
}
