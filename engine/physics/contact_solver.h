// Finds the velocities with which bodies leave each other alone: those that touch do not move into each other, and rub.
#pragma once

#include <memory>
#include <span>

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
  Touch touch;                            // of the first with the second
  float impulse[Touch::MostPoints] = {};  // in: a guess, such as that of the last step; out: what held the points apart
};

class ContactSolver {
 public:
  ContactSolver();
  ~ContactSolver();

  // Changes the velocities, and moves bodies apart that overlap.
  void Solve(std::span<MovingBody> bodies, std::span<TouchingBodies> touching, float seconds);

 private:
  struct Workspace;
  std::unique_ptr<Workspace> _workspace;
};
