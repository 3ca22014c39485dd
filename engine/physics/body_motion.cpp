#include "engine/physics/body_motion.h"

#include <algorithm>
#include <limits>

#include "engine/object/app.h"
#include "engine/object/transform.h"
#include "engine/physics/collider.h"
#include "engine/physics/placed_collider.h"
#include "engine/physics/rigid_body.h"

namespace {

constexpr float StepLength = Clock::StepLength;
constexpr float LongestFollow = 4;  // what its parents move farther in one step was put elsewhere, and pushes nobody

Vector3 Divided(const Vector3& a, const Vector3& b) { return {a.x / b.x, a.y / b.y, a.z / b.z}; }

Vector3 SpinBetween(const Quaternion& from, const Quaternion& to) {
  const AxisAngle turn = ToAngleAxis(to * Inverse(from));
  return turn.axis * (turn.degrees * DegreesToRadians / StepLength);
}

// More than by rounding, which a change of parents brings along.
bool IsElsewhere(const Vector3& a, const Vector3& b) { return LengthSquared(a - b) > 1e-9f; }
bool IsTurned(const Quaternion& a, const Quaternion& b) {
  return LengthSquared(Vector4{a.x - b.x, a.y - b.y, a.z - b.z, a.w - b.w}) > 1e-12f;
}

// The square of the distance from each axis.
Vector3 AcrossAxes(const Vector3& v) {
  const Vector3 square = Scale(v, v);
  return {square.y + square.z, square.z + square.x, square.x + square.y};
}

}  // namespace

bool BodyMotion::IsDynamic() const { return !component.IsKinematic(); }

// What only follows its parents is shown well by them.
bool BodyMotion::IsShownBetween() const { return component.IsInterpolated() && (IsDynamic() || wasSent); }

Vector3 BodyMotion::SpinFrom(const Vector3& push) const {
  if (component.IsRotationFrozen()) return Vector3::Zero;
  return pose.rotation * Divided(Inverse(pose.rotation) * push, inertia);
}

// ---- The transform

void BodyMotion::TakeFromTransform() {
  if (!transformMoved) return;
  transformMoved = false;
  const Transform& transform = component.GetTransform();
  const BodyPose written{transform.Position(), transform.Rotation()};
  const BodyPose local{transform.LocalPosition(), transform.LocalRotation()};
  if (IsElsewhere(written.position, shown.position)) {
    pose.position = former.position = written.position;
    if (IsElsewhere(local.position, shownLocal.position)) simulated.position = written.position;
  }
  if (IsTurned(written.rotation, shown.rotation)) {
    pose.rotation = written.rotation;
    // A turn written in every step is shown as smoothly as one by spin.
    if (!component.GetApp().clock.InStep()) former.rotation = written.rotation;
    if (IsTurned(local.rotation, shownLocal.rotation)) simulated.rotation = written.rotation;
  }
  shown = written;
  shownLocal = local;
}

void BodyMotion::Show(const BodyPose& shownPose) {
  if (!transformMoved && shownPose.position == shown.position && shownPose.rotation == shown.rotation) return;
  Transform& transform = component.GetTransform();
  transform.SetPose(shownPose.position, shownPose.rotation);
  shown = {transform.Position(), transform.Rotation()};
  shownLocal = {transform.LocalPosition(), transform.LocalRotation()};
  transformMoved = false;
}

void BodyMotion::ShowBetween(float fraction) {
  showsBetween = true;
  Show({Lerp(former.position, pose.position, fraction), Slerp(former.rotation, pose.rotation, fraction)});
}

void BodyMotion::ShowOwn() {
  showsBetween = false;
  Show(pose);
}

// ---- One step

void BodyMotion::BeginMotion(const Vector3& gravity) {
  if (!IsDynamic()) {
    BeginKinematicMotion();
  } else {
    velocity += velocityChange;
    spin += spinChange;
    if (component.HasGravity()) velocity += gravity * StepLength;
    velocity *= std::max(0.0f, 1 - component.Drag() * StepLength);
    spin *= std::max(0.0f, 1 - component.AngularDrag() * StepLength);
    LimitSpin();
  }
  velocityChange = spinChange = Vector3::Zero;
}

void BodyMotion::BeginKinematicMotion() {
  const bool isSent = nextPosition || nextRotation;
  const BodyPose from = isSent ? pose : simulated;
  const BodyPose to =
      isSent ? BodyPose{nextPosition.value_or(pose.position), nextRotation.value_or(pose.rotation)} : pose;
  travel = to.position + to.rotation * centreOfMass - (from.position + from.rotation * centreOfMass);
  spin = SpinBetween(from.rotation, to.rotation);
  if (!isSent && LengthSquared(travel) > LongestFollow * LongestFollow) travel = spin = Vector3::Zero;
  velocity = travel / StepLength;
}

void BodyMotion::Stop() {
  velocity = spin = velocityChange = spinChange = Vector3::Zero;
  nextPosition.reset();
  nextRotation.reset();
  simulated = pose;
}

void BodyMotion::LimitSpin() {
  spin = component.IsRotationFrozen() ? Vector3::Zero : ClampLength(spin, component.LargestSpin());
}

void BodyMotion::FinishMotion(const Vector3& newCentre, const Quaternion& newRotation) {
  wasSent = nextPosition || nextRotation;
  if (IsDynamic()) {
    travel = newCentre - Centre();
    pose = {newCentre - newRotation * centreOfMass, newRotation};
    Show(pose);
  } else if (wasSent) {
    pose = {nextPosition.value_or(pose.position), nextRotation.value_or(pose.rotation)};
    nextPosition.reset();
    nextRotation.reset();
    Show(pose);
  }
  simulated = pose;
}

// ---- Mass

void BodyMotion::FindMass() {
  struct Share {
    Vector3 centre;
    float mass;
    Vector3 inertia;  // of a mass of 1
  };
  massIsStale = false;
  safeMotion = std::numeric_limits<float>::infinity();
  std::vector<Share> shares;
  Vector3 middle;
  float sum = 0;
  // The pieces are where the transform is, which may not be the body's own pose.
  const Quaternion back = Inverse(component.GetTransform().Rotation());
  const Vector3 origin = back * -component.GetTransform().Position();
  ConvexShape local;
  for (const PlacedCollider* part : parts) {
    for (const Piece& piece : part->pieces) {
      safeMotion = std::min(safeMotion, piece.shape.InnerRadius() / 2);
      local.Place(piece.shape, origin, back);
      const Box box = local.Bounds();
      const Vector3 size = box.Size();
      shares.push_back(
          {box.centre, size.x * size.y * size.z, AcrossAxes(size) * (piece.shape.IsSphere() ? 0.1f : 1 / 12.0f)});
      sum += shares.back().mass;
      middle += box.centre * shares.back().mass;
    }
  }
  if (component.OwnCentreOfMass()) centreOfMass = *component.OwnCentreOfMass();
  if (sum <= 0) return;
  if (!component.OwnCentreOfMass()) centreOfMass = middle / sum;
  inertia = Vector3::Zero;
  for (const Share& share : shares) {
    inertia += (share.inertia + AcrossAxes(share.centre - centreOfMass)) * (share.mass / sum);
  }
}
