// A body that the simulation moves, or that code moves and that pushes others (kinematic). It has a pose of its own
// beside the transform's. In the physics steps the transform shows that pose; between them, an interpolated body's
// transform shows the pose between the last two steps. Writing to the transform moves the body at once, in the respect
// written, and leaves its velocities as they are.
#pragma once

#include <memory>
#include <optional>

#include "engine/math/quaternion.h"
#include "engine/math/vector.h"
#include "engine/object/component.h"

struct BodyMotion;

class RigidBody final : public Component {
 public:
  static void Describe(Description& d);
  RigidBody();
  ~RigidBody() override;

  float Mass() const { return _mass; }
  void SetMass(float mass);             // above 0
  float Drag() const { return _drag; }  // part of the velocity lost in each second
  void SetDrag(float drag) { _drag = drag; }
  float AngularDrag() const { return _angularDrag; }
  void SetAngularDrag(float drag) { _angularDrag = drag; }
  bool HasGravity() const { return _gravity; }
  void SetGravity(bool on);
  bool IsKinematic() const { return _kinematic; }
  void SetKinematic(bool kinematic);
  bool IsInterpolated() const { return _interpolated; }
  void SetInterpolated(bool interpolated) { _interpolated = interpolated; }
  // In the object's space. Until it is set, the middle of the solid colliders.
  Vector3 CentreOfMass() const;
  void SetCentreOfMass(const Vector3& centre);
  // Nothing but writing its rotation turns it then.
  bool IsRotationFrozen() const { return _rotationFrozen; }
  void SetRotationFrozen(bool frozen) { _rotationFrozen = frozen; }
  // How often the simulation goes over the contacts of the body, to settle them well; 10 is good for piles.
  int SolverIterations() const { return _solverIterations; }
  void SetSolverIterations(int iterations);
  float LargestSpin() const { return _largestSpin; }  // radians per second, 30 at most
  void SetLargestSpin(float spin);

  // The body's own pose, which may be ahead of the transform's.
  Vector3 Position() const;
  Quaternion Rotation() const;
  // For kinematic bodies: there exactly after the next simulation, pushing away what is in between.
  void MoveTo(const Vector3& position);
  void TurnTo(const Quaternion& rotation);

  // Metres and radians per second. Written values hold at once. Here and below, what is not a number is ignored.
  Vector3 Velocity() const;
  void SetVelocity(const Vector3& velocity);
  Vector3 Spin() const;
  void SetSpin(const Vector3& spin);

  // These gather until the next simulation; reading the velocity before gives the old one. A kinematic body ignores
  // them.
  void Accelerate(const Vector3& acceleration);                        // as if for the length of one step
  void Accelerate(const Vector3& acceleration, const Vector3& point);  // at a point of the world: turns the body too
  void AddVelocity(const Vector3& change);
  void AddSpin(const Vector3& change);
  void AddTorqueImpulse(const Vector3& impulse);  // about the body's own axes; divided by its inertia
  void AddForce(const Vector3& force);            // an acceleration divided by the mass
  // A change of velocity away from the centre: strength in full at the centre, none from the radius on. Lift moves the
  // centre down, so that things fly up.
  void AddExplosion(float strength, const Vector3& centre, float radius, float lift = 0);
  void AddExplosionForce(float force, const Vector3& centre, float radius, float lift = 0);

  void OnCreate() override;
  void OnEnable() override;
  void OnDisable() override;
  void OnMoved() override;

  // For the simulation.
  BodyMotion& Motion() const { return *_motion; }
  const std::optional<Vector3>& OwnCentreOfMass() const { return _centreOfMass; }

 private:
  BodyMotion& FreshMotion() const;

  float _mass = 1;
  float _drag = 0;
  float _angularDrag = 0.05f;
  bool _gravity = true;
  bool _kinematic = false;
  bool _interpolated = false;
  bool _rotationFrozen = false;
  int _solverIterations = 10;
  float _largestSpin = 7;
  std::optional<Vector3> _centreOfMass;
  std::unique_ptr<BodyMotion> _motion;
};
