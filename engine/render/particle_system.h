// Throws out many small things that live for a moment: smoke, sparks, water, dirt, splinters. They are soft spots, or
// small solids of a mesh, and look as `colours`, `growth` and the material say.
#pragma once

#include <array>
#include <span>

#include "engine/math/curve.h"
#include "engine/render/draw_list.h"
#include "engine/render/renderer.h"

enum class ParticleShape {
  Cone,    // opens along the object's forward axis
  Sphere,  // in all directions
  Ring     // to all sides, across the forward axis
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
  int seed = 0;  // for who moves them: it stays with the particle
};

class ParticleSystem : public Renderer {
 public:
  static void Describe(Description& d);
  ParticleSystem();

  Mesh* GetMesh() const { return _mesh.Get(); }  // none: round spots

  void Play();
  void Stop() { _emitting = false; }  // those alive fly on
  void Clear() { _particles.clear(); }
  void SkipAhead(float seconds);  // as if so much time had passed
  bool IsPlaying() const { return _emitting || !_particles.empty(); }
  int Count() const { return static_cast<int>(_particles.size()); }
  // To read them and to move them about. Whose age reaches its life time is gone in the next frame.
  std::span<Particle> Particles() { return _particles; }

  // All of these may change while it plays.
  int burst = 0;                           // so many at once when it begins
  float rate = 10;                         // particles a second
  float startSpeed = 5;                    // metres a second
  float lifeTime = 1;                      // of each, in seconds
  float delay = 0;                         // before it begins, in seconds
  float duration = 1;                      // of the emission, which a looping system begins anew
  int cap = 1000;                          // alive at once
  float startSize = 0.3f, endSize = 0.3f;  // metres across
  Colour startColour = Colour::White, endColour{1, 1, 1, 0};
  float gravity = 0;     // parts of the world's
  float drag = 0;        // the part of its speed that it loses in a second, at the beginning
  float bounce = -1;     // how much of its speed it keeps at the height of its object; below 0 it falls on
  float variety = 0.3f;  // by what part speed, life time and size may fall short of the above
  float spin = 0;        // at most, in degrees a second, either way
  float stretch = 0;     // spots become streaks as long as their way in so many seconds
  ParticleShape shape = ParticleShape::Cone;
  float angle = 20;         // of a cone, from its middle to its side, in degrees
  float radius = 0;         // of the sphere, or of the disc where the cone or ring begins
  bool glows = false;       // spots add their colour to what is behind them
  bool anyRotation = true;  // each begins another way round; else as below
  Quaternion startRotation;
  bool looping = true, playOnAwake = true;
  bool inWorld = true;  // else they move along with the object

  Box Bounds() const override;  // of their middles
  void OnEnable() override;
  void OnLateFrame() override;

 protected:
  void Collect(DrawList& list) override;

 private:
  static constexpr int Steps = 32;  // of a life, for which looks are computed beforehand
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

  Ref<Mesh> _mesh;                // none: a soft round spot that faces the camera
  Curve _growth;                  // size over the life, 0 to 1; without keys it runs from startSize to endSize
  std::vector<Colour> _colours;   // over the life, evenly spread; none: from startColour to endColour
  std::vector<Colour> _variants;  // each particle takes one of them besides
  std::vector<Particle> _particles;
  std::vector<Copy> _copies;
  std::array<Look, Steps + 1> _looks;
  bool _emitting = false;
  float _played = 0, _due = 0;
  float _floor = 0;
  Vector3 _lastPlace;  // of its object: a fast one leaves no gaps
};
