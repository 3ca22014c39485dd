// The physical world of one App, shared by all its scenes: app.Part<Physics>(). It moves the bodies in each physics
// step, tells components what touched, and answers what lies where.
#pragma once

#include <limits>
#include <memory>
#include <span>

#include "engine/content/layers.h"
#include "engine/math/quaternion.h"
#include "engine/math/vector.h"

class App;
class Collider;
class Placement;

// A collider in which the ray begins is not met.
struct Ray {
  Vector3 origin;
  Vector3 direction;  // of any length but zero
  float length = std::numeric_limits<float>::infinity();
  LayerMask layers = LayerMask::Everything;
  bool meetsTriggers = false;
};

struct RayHit {
  Vector3 point, normal;
  float distance = 0;
  Collider* collider = nullptr;  // good until the end of the frame
};

class Physics {
 public:
  explicit Physics(App& app);
  ~Physics();
  Physics(const Physics&) = delete;

  Vector3 Gravity() const { return {0, -9.81f, 0}; }
  const Layers& GetLayers() const { return _layers; }

  // Queries see colliders where their transforms are at this moment, and interpolated bodies where the last step left
  // them. Allowed at any time; they allocate nothing.
  bool Raycast(const Ray& ray, RayHit& nearest);
  int RaycastAll(const Ray& ray, std::span<RayHit> hits);  // the nearest ones that fit, in order; answers how many
  // Whatever a sphere meets on its way along the ray, where it begins included.
  int SweepSphere(const Ray& ray, float radius, std::span<RayHit> hits);
  // All that overlap a turned box.
  int FindInBox(const Vector3& centre, const Vector3& extents, const Quaternion& rotation, LayerMask layers,
                std::span<Collider*> found, bool meetsTriggers = false);
  bool IsAnyInSphere(const Vector3& centre, float radius, LayerMask layers = LayerMask::Everything,
                     bool meetsTriggers = false);

  Placement& GetPlacement();  // for colliders and bodies

 private:
  void BeginStep();
  void Simulate();
  void ShowBodies();

  App& _app;
  Layers _layers;              // without any in the content, all is on "Default"
  double _framesUntil = 0;     // the last frame in which transforms may have been written,
  double _simulatedUntil = 0;  // and the last one that the simulation has seen
  struct Parts;
  std::unique_ptr<Parts> _parts;
};
