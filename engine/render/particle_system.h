// Throws out many small things that live for a moment: smoke, sparks, water, dirt.
#pragma once

#include "engine/render/renderer.h"

enum class ParticleShape {
  Cone,   // opens along the object's forward axis
  Sphere  // in all directions
};
inline const EnumMembers& MembersOf(ParticleShape) {
  static const EnumMembers members{{"Cone", 0}, {"Sphere", 1}};
  return members;
}

class ParticleSystem : public Renderer {
 public:
  static void Describe(Description& d);
  ParticleSystem();

  void Play();
  void Stop() { _emitting = false; }  // those alive fly on
  void Clear() { _particles.clear(); }
  bool IsPlaying() const { return _emitting || !_particles.empty(); }
  int Count() const { return static_cast<int>(_particles.size()); }

  // All of these may change while it plays.
  float rate = 10;                         // particles a second
  float startSpeed = 5;                    // metres a second
  float lifeTime = 1;                      // of each, in seconds
  float duration = 1;                      // of the emission, which a looping system begins anew
  int cap = 1000;                          // alive at once
  float startSize = 0.3f, endSize = 0.3f;  // metres across
  Colour startColour = Colour::White, endColour{1, 1, 1, 0};
  float gravity = 0;     // parts of the world's
  float variety = 0.3f;  // by what part speed, life time and size may fall short of the above
  ParticleShape shape = ParticleShape::Cone;
  float angle = 20;  // of a cone, from its middle to its side, in degrees
  float radius = 0;  // of the sphere, or of the disc where the cone begins
  bool looping = true, playOnAwake = true;
  bool inWorld = true;  // else they move along with the object

  Box Bounds() const override;
  void OnEnable() override;
  void OnLateFrame() override;

 protected:
  void Collect(DrawList& list) override;

 private:
  struct Particle {
    Vector3 position, velocity;  // in the object's space unless inWorld
    float age, lifeTime, size;
    Quaternion rotation;
  };
  void Emit(float seconds);
  void AddParticle(float age);
  Matrix4 Space() const;

  Ref<Mesh> _mesh;  // none: a soft round spot that faces the camera
  std::vector<Particle> _particles;
  bool _emitting = false;
  float _played = 0, _due = 0;
};
