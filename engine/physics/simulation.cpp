#include "engine/physics/simulation.h"

#include <algorithm>

#include "engine/object/app.h"
#include "engine/physics/collider.h"
#include "engine/physics/rigid_body.h"

namespace {

constexpr float StepLength = Clock::StepLength;

Quaternion Turned(const Quaternion& rotation, const Vector3& spin) {
  const float speed = Length(spin);
  if (speed == 0) return rotation;
  return Normalised(Quaternion::AngleAxis(speed * StepLength * RadiansToDegrees, spin) * rotation);
}

}  // namespace

void Simulation::Step(const Vector3& gravity, float frames) {
  _formerMeetings.swap(_meetings);
  _formerTouching.swap(_touching);
  _meetings.clear();
  _touching.clear();
  _placement.Refresh();
  BeginMotion(gravity, frames);
  for (BodyMotion* body : _bodies) {
    const size_t begin = _meetings.size();
    if (body->isAsleep) {
      KeepMeetings(*body);
    } else {
      if (body->IsDynamic() && !body->parts.empty()) FindMeetings(*body);
      RememberImpulses(*body, begin);
    }
  }
  Solve();
  FinishMotion();
  FindRest();
  _placement.Refresh();
  _placement.EndStep();
}

void Simulation::BeginMotion(const Vector3& gravity, float frames) {
  _bodies.clear();
  for (BodyMotion* body : _placement.Bodies()) {
    body->BeginMotion(gravity, frames);
    body->index = body->IsIdle() ? TouchingBodies::Ground : static_cast<int>(_bodies.size());
    if (!body->IsIdle()) _bodies.push_back(body);
  }
  _placement.Refresh();
  for (BodyMotion* body : _bodies) _placement.Expect(*body, body->velocity * StepLength);
  WakeTouched();
}

// Before anything is solved: whoever is hit gives way at once.
void Simulation::WakeTouched() {
  for (const BodyMotion* body : _bodies) {
    const bool stirs = body->IsDynamic() ? body->calmSteps == 0 : !body->isStill;
    if (stirs && !body->parts.empty())
      _placement.WakeNear(Stretched(body->bounds, body->velocity * StepLength), body->touched);
  }
}

// ---- Who meets whom

void Simulation::FindNear(const BodyMotion& body, const Vector3& motion) {
  _near.clear();
  _placement.ForEachSolid(
      Stretched(body.bounds, motion, Reach), body.touched, [&](const Piece& piece) { _near.push_back(&piece); }, &body);
}

void Simulation::FindNeighbours(const BodyMotion& body) {
  FindNear(body, body.velocity * StepLength);
  _neighbours.clear();
  for (const Piece* piece : _near) {
    const BodyMotion* other = piece->owner->body;
    float reach = Reach;
    if (other && other->IsDynamic()) {
      if (other->number < body.number && !other->isAsleep) continue;  // it finds this one
    } else if (other) {
      reach += Length(other->travel);  // what cannot be stopped is felt before it arrives: it might pass in one step
    }
    const Box box = Stretched(piece->bounds, Vector3::Zero, reach);
    _neighbours.push_back({AsFour(box.Min()), AsFour(box.Max()), piece, reach});
  }
}

void Simulation::FindMeetings(const BodyMotion& body) {
  FindNeighbours(body);
  _beside.resize(_neighbours.size());
  for (const PlacedCollider* part : body.parts) {
    for (const Piece& own : part->pieces) {
      const Four min = AsFour(own.bounds.Min()), max = AsFour(own.bounds.Max());
      size_t count = 0;
      for (const Neighbour& neighbour : _neighbours) {
        _beside[count] = &neighbour;
        count += Bits((neighbour.min <= max) & (neighbour.max >= min)) == 15 ? 1 : 0;  // no branch: nobody can guess it
      }
      const size_t begin = _meetings.size();
      for (size_t i = 0; i < count; ++i) {
        if (part->Meets(*_beside[i]->piece)) Meet(own, *_beside[i]);
      }
      if (_meetings.size() > begin + 1) DropSeams(begin);
    }
  }
}

void Simulation::Meet(const Piece& own, const Neighbour& neighbour) {
  const Piece& other = *neighbour.piece;
  const BodyMotion &first = *own.owner->body, *second = other.owner->body;
  const ConvexShape &ownShape = own.Shape(), &otherShape = other.Shape();
  ShapeTouch touch = FindTouch(ownShape, otherShape, neighbour.reach);
  if (touch.count == 0) return;
  if (!second || !second->IsDynamic()) IsLowEdge(ownShape, Vector3::Zero, otherShape, touch);

  const Collider &a = own.owner->collider, &b = other.owner->collider;
  _meetings.push_back(
      {&own, &other, own.number, other.number, (second ? second->velocity : Vector3::Zero) - first.velocity});
  _touching.push_back({first.index, second ? second->index : TouchingBodies::Ground, a.Friction() * b.Friction(),
                       std::max(a.Bounce(), b.Bounce()), touch});
}

// A body that stands on one solid must not run into the side of the next one where both are level.
void Simulation::DropSeams(size_t begin) {
  for (size_t i = begin; i < _meetings.size(); ++i) {
    for (size_t j = begin; j < _meetings.size() && !_meetings[i].isSeam; ++j) {
      if (i != j && !_meetings[j].isSeam) _meetings[i].isSeam = IsSeam(i, j);
    }
  }
  for (size_t i = begin; i < _meetings.size(); ++i) {
    if (_meetings[i].isSeam) _touching[i].touch.count = 0;
  }
}

// Whether the first touch is with a side that does not stand out above the surface of the second.
bool Simulation::IsSeam(size_t touched, size_t surface) const {
  const ShapeTouch &side = _touching[touched].touch, &ground = _touching[surface].touch;
  const ConvexShape &solid = _meetings[touched].second->Shape(), &neighbour = _meetings[surface].second->Shape();
  if (solid.IsSphere() || Dot(side.normal, ground.normal) > 0.9999f) return false;
  const Vector3 up = Normalised(ground.normal - ProjectOn(ground.normal, side.normal));
  return std::all_of(side.points, side.points + side.count, [&](const ShapeTouch::Point& point) {
    const Vector3 above = point.position + up * 0.1f - side.normal * 5e-4f;
    return neighbour.NearestSurface(point.position, Reach).height <= Reach && !solid.Contains(above);
  });
}

// What held two pieces apart in the last step is a good guess for this one; without it, piles slide apart.
void Simulation::RememberImpulses(BodyMotion& body, size_t begin) {
  const size_t formerEnd = body.firstMeeting + body.meetingCount;
  size_t next = body.firstMeeting;  // most go on as they were, and in the same order
  for (size_t i = begin; i < _meetings.size(); ++i) {
    const Meeting& now = _meetings[i];
    auto isSame = [&](size_t k) {
      return _formerMeetings[k].secondNumber == now.secondNumber && _formerMeetings[k].firstNumber == now.firstNumber;
    };
    size_t former = next;
    if (former == formerEnd || !isSame(former)) {
      for (former = body.firstMeeting; former < formerEnd && !isSame(former);) ++former;
      if (former == formerEnd) continue;
    }
    if (_touching[i].touch.count == _formerTouching[former].touch.count) {
      std::copy_n(_formerTouching[former].impulse, ShapeTouch::MostPoints, _touching[i].impulse);
    }
    next = former + 1;
  }
  body.firstMeeting = begin;
  body.meetingCount = _meetings.size() - begin;
}

// Who sleeps still touches what it lies on.
void Simulation::KeepMeetings(BodyMotion& body) {
  const size_t begin = _meetings.size();
  for (size_t k = body.firstMeeting; k < body.firstMeeting + body.meetingCount; ++k) {
    _meetings.push_back(_formerMeetings[k]);
    _touching.push_back(_formerTouching[k]);
    const BodyMotion* second = _meetings.back().second->owner->body;
    _touching.back().first = body.index;
    _touching.back().second = second ? second->index : TouchingBodies::Ground;
  }
  body.firstMeeting = begin;
}

// ---- What comes of it

void Simulation::Solve() {
  _moving.clear();
  for (const BodyMotion* body : _bodies) {
    const RigidBody* component = body->component;
    const float mass = body->IsDynamic() && !body->isAsleep ? component->Mass() : 0;
    const Vector3 inertia = mass > 0 && component->IsRotationFrozen() ? Vector3::Zero : body->inertia * mass;
    _moving.push_back({body->Centre(), body->pose.rotation, body->velocity, body->spin, mass, inertia,
                       mass > 0 ? component->SolverIterations() : 0});
  }
  _solver.Solve(_moving, _touching, StepLength);
  for (size_t i = 0; i < _meetings.size(); ++i) {
    const TouchingBodies& pair = _touching[i];
    for (int p = 0; p < pair.touch.count; ++p) {
      if (pair.impulse[p] > 0 || pair.touch.points[p].gap <= 0) _meetings[i].hasTouched = true;
    }
  }
}

void Simulation::FinishMotion() {
  for (BodyMotion* body : _bodies) {
    if (!body->IsDynamic() || body->isAsleep) continue;
    body->velocity = _moving[body->index].velocity;
    body->spin = _moving[body->index].spin;
    body->LimitSpin();
  }
  for (BodyMotion* body : _bodies) {
    if (body->isAsleep) continue;
    const MovingBody& solved = _moving[body->index];
    const Vector3 centre = body->Centre();
    Vector3 motion = solved.centre - centre + body->velocity * StepLength;
    if (body->IsDynamic() && body->IsFast(motion)) motion = FreeMotion(*body, motion);
    body->FinishMotion(centre + motion, Turned(solved.rotation, body->spin));
  }
}

// Nobody sleeps before all that it touches could.
void Simulation::FindRest() {
  constexpr int LongEnough = 25;
  constexpr float Slow = 0.1f;
  for (BodyMotion* body : _bodies) body->touches = false;
  for (const TouchingBodies& pair : _touching) {
    _bodies[pair.first]->touches = true;
    if (pair.second != TouchingBodies::Ground) _bodies[pair.second]->touches = true;
  }
  for (BodyMotion* body : _bodies) {
    if (!body->IsDynamic() || body->isAsleep) continue;
    const float speed = std::max(LengthSquared(body->velocity), LengthSquared(body->spin));
    // What floats may be slow and yet on its way.
    const bool isCalm = body->touches ? speed < Slow * Slow : speed == 0;
    body->calmSteps = isCalm ? body->calmSteps + 1 : 0;
  }
  for (const TouchingBodies& pair : _touching) {
    if (pair.second == TouchingBodies::Ground) continue;
    BodyMotion *first = _bodies[pair.first], *second = _bodies[pair.second];
    const bool moves = second->IsDynamic() ? second->calmSteps < first->calmSteps : !second->isStill;
    if (moves) first->calmSteps = second->IsDynamic() ? second->calmSteps : 0;
    if (second->IsDynamic()) second->calmSteps = first->calmSteps;
  }
  for (BodyMotion* body : _bodies) {
    if (body->IsDynamic() && body->calmSteps >= LongEnough) _placement.LetSleep(*body);
  }
}

// How far a fast body gets before it would be deep in something, sliding along what it meets.
Vector3 Simulation::FreeMotion(const BodyMotion& body, const Vector3& motion) {
  FindNear(body, motion);
  Vector3 gone, rest = motion;
  float left = 1;  // of the step
  for (int slide = 0; slide < 8 && left > 0; ++slide) {
    const Obstacle obstacle = FirstObstacle(body, gone, rest, left);
    gone += rest * obstacle.arrival.part;
    rest *= 1 - obstacle.arrival.part;
    left *= 1 - obstacle.arrival.part;
    const Vector3 approach = ProjectOn(rest - obstacle.motion * left, obstacle.arrival.normal);
    const BodyMotion* other = obstacle.movable;
    if (other && other->IsFast(obstacle.motion)) {
      // It gives way too, each for its part, and both settle the rest in the next step.
      const float mass = other->component->Mass();
      rest -= approach * (mass / (mass + body.component->Mass()));
      std::erase_if(_near, [&](const Piece* piece) { return piece->owner->body == other; });
    } else {
      rest -= approach;
    }
  }
  return gone;
}

Simulation::Obstacle Simulation::FirstObstacle(const BodyMotion& body, const Vector3& gone, const Vector3& rest,
                                               float left) const {
  Obstacle first;
  for (const PlacedCollider* part : body.parts) {
    for (const Piece& own : part->pieces) {
      const float safeMotion = own.Shape().InnerRadius() / 2, depth = std::min(0.05f, safeMotion);
      if (LengthSquared(rest) < safeMotion * safeMotion) continue;  // large pieces may go farther than small ones
      for (const Piece* other : _near) {
        if (!part->Meets(*other)) continue;
        const BodyMotion* second = other->owner->body;
        const Vector3 otherMotion = second ? second->velocity * StepLength : Vector3::Zero;
        const Vector3 shift = gone - otherMotion * (1 - left), motion = rest - otherMotion * left;
        Box way = Stretched(own.bounds, motion, -depth);
        way.centre += shift;
        if (!way.Overlaps(other->bounds)) continue;
        const Arrival arrival = Sweep(own.Shape(), shift, motion, other->Shape(), depth);
        ShapeTouch touch{arrival.normal};
        if (arrival.part < first.arrival.part &&
            !IsLowEdge(own.Shape(), shift + motion * arrival.part, other->Shape(), touch)) {
          first = {arrival, otherMotion, second && second->IsDynamic() ? second : nullptr};
        }
      }
    }
  }
  return first;
}
