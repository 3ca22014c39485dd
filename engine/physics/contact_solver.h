// Finds the velocities with which bodies leave each other alone: those that touch do not move into each other, and rub.
#pragma once

#include <limits>
#include <span>
#include <vector>

#include "engine/math/four.h"
#include "engine/math/quaternion.h"
#include "engine/physics/touch.h"

struct MovingBody {
  Vector3 centre;  // of mass, in the world
  Quaternion rotation;
  Vector3 velocity, spin;
  float mass = 0;   // 0: pushes others and cannot be pushed
  Vector3 inertia;  // about the body's own axes; 0: cannot be turned
  int iterations = 10;
};

struct TouchingBodies {
  static constexpr int Ground = -1;
  int first = 0, second = Ground;  // numbers of bodies; where the first cannot be pushed, nothing is solved
  float friction = 0, bounce = 0;
  ShapeTouch touch;  // of the first with the second
  // In: a guess, such as that of the last step; out: what held the points apart.
  float impulse[ShapeTouch::MostPoints] = {};
};

class ContactSolver {
 public:
  // Changes the velocities, and moves bodies apart that overlap.
  void Solve(std::span<MovingBody> bodies, std::span<TouchingBodies> touching, float seconds);

 private:
  // Of vectors, the fourth number is 0.
  struct Motion {
    Four velocity{}, spin{};
  };
  using Motions = std::vector<Motion>;
  struct Body {
    float inverseMass = 0;
    Four turns[3]{};  // the change of spin by pushes that turn it about the world's axes
  };
  // One direction in which two bodies push each other, at one point.
  struct Push {
    Push(int first, int second) : first(first), second(second) {}
    int first, second;
    float inertia;      // the impulse that changes their speed by 1
    float speed = 0;    // with which they are to part
    float impulse = 0;  // so far
    float overlap = 0;  // to be parted without giving speed,
    float parting = 0;  // by this impulse
    float friction = 0;
    int holder = -1;  // of friction: the push that presses them together
    // Of impulses; bodies do not pull each other.
    float least = 0, most = std::numeric_limits<float>::infinity();
    Four direction;  // from the second to the first
    // What of a spin goes that way; the velocity and the spin that an impulse of 1 gives. The ground has none of them.
    Four armOfFirst, wayOfFirst, turnOfFirst;
    Four armOfSecond, wayOfSecond, turnOfSecond;
  };

  void Begin(std::span<const MovingBody> bodies);
  void FindGroups(std::span<const MovingBody> bodies, std::span<const TouchingBodies> touching);
  void SolveGroup(std::span<const MovingBody> bodies, std::span<TouchingBodies> touching, std::span<const int> group);
  void AddPushes(std::span<const MovingBody> bodies, const TouchingBodies& pair);
  void Aim(Push& push, std::span<const MovingBody> bodies, const ShapeTouch::Point& point, const Vector3& normal,
           const Vector3& direction) const;
  static float SpeedOf(const Push& push, const Motions& motions);
  static void Apply(const Push& push, Motions& motions, float impulse);
  static float SolvePush(const Push& push, Motions& motions, float speed, float& impulse);
  void PartOverlaps(int iterations);

  float _seconds = 0;
  std::vector<Body> _bodies;
  Motions _motions;
  Motions _partings;         // out of an overlap: gone after the step, and so they throw nobody
  std::vector<int> _groups;  // of the bodies: groups do not touch each other
  // The pairs by group, and where the groups end there: first their pairs with what moves and cannot be pushed, then
  // all.
  std::vector<int> _order, _ends;
  std::vector<Push> _pushes, _rubbing;  // of one group
};
