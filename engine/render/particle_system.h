// Throws out many small things that live for a moment: smoke, sparks, water, dirt.
#pragma once

#include "engine/render/renderer.h"

enum class ParticleShape { Cone, Sphere };
inline const EnumMembers& MembersOf(ParticleShape) {
  static const EnumMembers members{{"Cone", 0}, {"Sphere", 1}};
  return members;
}

class ParticleSystem : public Renderer {
 public:
  static void Describe(Description& d);

  void Play();
  void Stop() { _emitting = false; }  // those alive fly on
  void Clear() { _particles.clear(); }
  bool IsPlaying() const { return _emitting || !_particles.empty(); }
  int Count() const { return static_cast<int>(_particles.size()); }

  // All of these may change while it plays.
  float rate = 10;  // per second
  float startSpeed = 5;
  int cap = 1000;
  float lifeTime = 1, duration = 1;  // duration: seconds of emission, begun anew when looping
  float startSize = 0.3f, endSize = 0.3f;
  Colour startColour = Colour::White, endColour{1, 1, 1, 0};
  float gravity = 0;                          // part of the world's
  ParticleShape shape = ParticleShape::Cone;  // a cone opens along the object's forward axis
  float angle = 20;                           // of the cone, from its middle to its side
  float radius = 0;                           // of the sphere or of the cone's narrow end
  float variety = 0.3f;                       // by how much sizes, speeds and life times may differ, 0 to 1
  bool looping = true, playOnAwake = true;
  bool inWorld = true;  // else they move along with the object

  Box Bounds() const override;
  void OnEnable() override;
  void OnLateFrame() override;

 protected:
  void Collect(DrawList& list) override;

 private:
  struct Particle {
    Vector3 position, velocity;
    float age, lifeTime, size;
    Quaternion rotation;
  };
  void Emit();
  void Advance(float seconds);

  Ref<Mesh> _mesh;  // none: a soft round spot that faces the camera
  std::vector<Particle> _particles;
  bool _emitting = false;
  float _time = 0, _due = 0;
};
