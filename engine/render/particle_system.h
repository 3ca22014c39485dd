// Particle system for smoke, sparks, water, dirt and splinters. Particles are soft round billboards or copies of a
// mesh.
#pragma once

#include <array>
#include <span>

#include "engine/math/curve.h"
#include "engine/render/draw_list.h"
#include "engine/render/renderer.h"

enum class ParticleShape {
  Cone,    // opens along the object's forward axis
  Sphere,  // in all directions
  Ring     // in the plane across the forward axis
};
inline const EnumMembers& MembersOf(ParticleShape) {
  static const EnumMembers members{{"Cone", 0}, {"Sphere", 1}, {"Ring", 2}};
  return members;
}

struct Particle {
  Vector3 position, velocity;  // in the object's space unless the system is inWorld
  float age = 0, lifeTime = 1, size = 1;
  Quaternion rotation;
  float spin = 0;  // degrees a second
  Colour tint = Colour::White;
  int seed = 0;  // for code that moves particles; does not change
};

class ParticleSystem : public Renderer {
 public:
  static void Describe(Description& d);
  ParticleSystem();

  Mesh* GetMesh() const { return _mesh.Get(); }  // null: round spots

  void Play();
  void Stop() { _emitting = false; }  // existing particles live on
  void Clear() { _particles.clear(); }
  void SkipAhead(float seconds);  // simulates so much time at once
  bool IsPlaying() const { return _emitting || !_particles.empty(); }
  int Count() const { return static_cast<int>(_particles.size()); }
  // Callers may change them. A particle whose age reaches its life time is removed in the next frame.
  std::span<Particle> Particles() { return _particles; }

  // All of these may change while it plays.
  int burst = 0;                           // particles emitted at once at the start
  float rate = 10;                         // particles a second
  float startSpeed = 5;                    // metres a second
  float lifeTime = 1;                      // of each, in seconds
  float delay = 0;                         // before it begins, in seconds
  float duration = 1;                      // of the emission, in seconds; looping systems go on
  int cap = 1000;                          // alive at once
  float startSize = 0.3f, endSize = 0.3f;  // metres across
  Colour startColour = Colour::White, endColour{1, 1, 1, 0};
  float gravity = 0;     // 1: the world's
  float drag = 0;        // part of the speed lost per second, at the start
  float bounce = -1;     // restitution on a floor at the height where its object began; below 0: no floor
  float variety = 0.3f;  // speed, life time and size are lower by up to this part, at random
  float spin = 0;        // at most, in degrees per second, either way
  float stretch = 0;     // spots become streaks, as long as their way in so many seconds
  ParticleShape shape = ParticleShape::Cone;
  float angle = 20;         // of a cone, from its axis to its side, in degrees
  float radius = 0;         // of the sphere, or of the disc where the cone or ring begins
  bool glows = false;       // additive blending of spots
  bool anyRotation = true;  // random rotation at the start; otherwise startRotation
  Quaternion startRotation;
  bool looping = true, playOnAwake = true;
  bool inWorld = true;  // otherwise they move with the object

  Box Bounds() const override;  // of the particles' centres
  void OnEnable() override;
  void OnLateFrame() override;

 protected:
  void Collect(DrawList& list) override;

 private:
  static constexpr int Steps = 32;  // of a life, for which size and colour are precomputed
  struct Look {
    float size;
    Colour colour;
  };
  void Advance(float seconds);
  void Move(float seconds);
  void Emit(float seconds);
  void AddParticle(float age, float part);
  Matrix4 Space() const;
  Look LookAt(float part) const;
  Copy Place(const Particle& particle, const Look& look) const;

  Ref<Mesh> _mesh;                // null: a soft round billboard
  Curve _growth;                  // size over the life, 0 to 1; without keys it runs from startSize to endSize
  std::vector<Colour> _colours;   // over the life, evenly spread; if empty, from startColour to endColour
  std::vector<Colour> _variants;  // tints, of which each particle takes one at random
  std::vector<Particle> _particles;
  std::vector<Copy> _copies;
  std::array<Look, Steps + 1> _looks;
  bool _emitting = false;
  float _played = 0, _due = 0;
  float _floor = 0;
  Vector3 _lastPlace;  // of the object, one frame earlier: a fast one leaves no gaps
};
