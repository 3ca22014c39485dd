// A body as the simulation sees it. Owned by its RigidBody, or by a collider without one that moves all the same: doors
// and lifts are moved by clips, tweens and code, and push like kinematic bodies. Seen by the files of this folder
// alone.
#pragma once

#include <optional>
#include <vector>

#include "engine/content/layers.h"
#include "engine/math/box.h"
#include "engine/math/quaternion.h"
#include "engine/physics/box_list.h"

class Collider;
class Component;
class Placement;
class RigidBody;
class Transform;
struct PlacedCollider;

struct BodyPose {
  Vector3 position;
  Quaternion rotation;
  bool operator==(const BodyPose&) const = default;
};

// False for what is not a number, and for what is so large that nothing can be computed with it.
inline bool IsReal(const Vector3& v) { return LengthSquared(v) < 1e12f; }
bool IsReal(const BodyPose& pose);

struct BodyMotion {
  explicit BodyMotion(RigidBody& body);
  explicit BodyMotion(Collider& collider);

  Transform& GetTransform() const;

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

  void NoteMoved();
  void ComeFrom(const BodyPose& before);  // was there in the last step

  // One simulation: what has gathered becomes motion, then the body gets to where that leads. Seconds of frames have
  // passed since the last one, in which transforms may have been written.
  void BeginMotion(const Vector3& gravity, float frames);
  void FinishMotion(const Vector3& newCentre, const Quaternion& newRotation);
  void LimitSpin();
  void Wake();
  void Stop();
  bool IsIdle() const { return isStill && !wasSent; }  // the step is not about it

  // Centre and inertia of its parts. Without parts, what they were.
  void FindMass();

  Component& owner;
  RigidBody* component;       // none: of a collider
  Placement* home = nullptr;  // none while it is switched off
  int number = 0;             // a new one whenever it is switched on
  int index = 0;              // among those that the present step is about; of others, that of the ground

  BodyPose pose;
  BodyPose former;         // one step earlier
  Vector3 velocity, spin;  // of the centre of mass
  Vector3 travel;          // of the centre of mass in the last step, jumps left out

  // A body that has come to rest is left out of the simulation until something stirs it.
  bool isAsleep = false;
  int calmSteps = 0;     // so long it has been ready for that
  bool touches = false;  // anything, in the last step

  Vector3 velocityChange, spinChange;   // gather until the next step
  std::optional<Vector3> nextPosition;  // of a kinematic body
  std::optional<Quaternion> nextRotation;
  bool wasSent = false;  // by those, in the last step
  bool isNew = true;     // has not been in a step since it was switched on
  bool isStill = false;  // a kinematic body that does not move in this step

  Vector3 centreOfMass;
  Vector3 inertia{1, 1, 1};  // of a mass of 1, about the body's own axes
  bool massIsStale = true;

  std::vector<PlacedCollider*> parts;  // its solid colliders
  Box bounds;                          // of all of them
  LayerMask layers, touched;           // of any of them
  bool partsMoved = false;             // with the body, and are still to be placed there
  bool boundsAreStale = true;
  bool isNoted = false;                                // by its home, as one that has moved
  float safeMotion = 0;                                // see IsFast
  int kind = 0, place = BoxList<BodyMotion>::Nowhere;  // among the MovingBodies; none without parts

  size_t firstMeeting = 0, meetingCount = 0;  // in the simulation's list of the last step

  bool transformMoved = true;
  bool movesInSteps = false;  // its transform is written in physics steps, not in frames
  bool isShowing = false;     // is writing its transform itself
  bool showsBetween = false;

 private:
  void SetPose(const BodyPose& newPose);
  void BeginKinematicMotion(float frames);

  BodyPose shown;      // by the transform
  BodyPose simulated;  // after the last step,
  BodyPose goal;       // and after this one; of a kinematic body
};
