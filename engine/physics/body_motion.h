// A body as the simulation sees it. Owned by its RigidBody; seen by the files of this folder alone.
#pragma once

#include <optional>
#include <vector>

#include "engine/content/layers.h"
#include "engine/math/box.h"
#include "engine/math/quaternion.h"
#include "engine/physics/bounds_tree.h"

class Placement;
class RigidBody;
struct PlacedCollider;

struct BodyPose {
  Vector3 position;
  Quaternion rotation;
};

struct BodyMotion {
  explicit BodyMotion(RigidBody& component) : component(component) {}

  bool IsDynamic() const;
  bool IsShownBetween() const;
  // On so long a way in one step it could get through something.
  bool IsFast(const Vector3& motion) const { return LengthSquared(motion) > safeMotion * safeMotion; }
  Vector3 Centre() const { return pose.position + pose.rotation * centreOfMass; }  // of mass, in the world
  // The change of spin that a turning push gives to a mass of 1.
  Vector3 SpinFrom(const Vector3& push) const;

  // What the transform shows beside what it was last given is somebody else's writing, and moves the body.
  void TakeFromTransform();
  void Show(const BodyPose& shownPose);
  void ShowBetween(float fraction);  // between the last two steps
  void ShowOwn();

  // One simulation: what has gathered becomes motion, then the body gets to where that leads.
  void BeginMotion(const Vector3& gravity);
  void FinishMotion(const Vector3& newCentre, const Quaternion& newRotation);
  void LimitSpin();
  void Stop();

  // Centre and inertia of its parts. Without parts, what they were.
  void FindMass();

  RigidBody& component;
  Placement* home = nullptr;  // none while it is switched off
  int number = 0;             // a new one whenever it is switched on
  int index = 0;              // among all bodies in the present step

  BodyPose pose;
  BodyPose former;         // one step earlier
  Vector3 velocity, spin;  // of the centre of mass
  Vector3 travel;          // of the centre of mass in the last step, jumps left out

  Vector3 velocityChange, spinChange;   // gather until the next step
  std::optional<Vector3> nextPosition;  // of a kinematic body
  std::optional<Quaternion> nextRotation;
  bool wasSent = false;  // by those, in the last step

  Vector3 centreOfMass;
  Vector3 inertia{1, 1, 1};  // of a mass of 1, about the body's own axes
  bool massIsStale = true;

  std::vector<PlacedCollider*> parts;  // its solid colliders
  Box bounds;                          // of all of them
  LayerMask layers, touched;           // of any of them
  bool boundsAreStale = true;
  float safeMotion = 0;  // see IsFast
  BoundsTree::Leaf leaf = nullptr;

  size_t firstMeeting = 0, meetingCount = 0;  // in the simulation's list of the last step

  bool transformMoved = true;
  bool showsBetween = false;

 private:
  void BeginKinematicMotion();

  BodyPose shown, shownLocal;  // by the transform
  BodyPose simulated;          // after the last step; for those that follow their parents
};
