// Moves all bodies of one App by one physics step. Owned by Physics; seen by the files of this folder alone.
#pragma once

#include <vector>

#include "engine/content/layers.h"
#include "engine/math/four.h"
#include "engine/physics/contact_solver.h"
#include "engine/physics/placement.h"

class Simulation {
 public:
  static constexpr float Reach = 0.02f;  // what is no farther apart may touch within the step

  explicit Simulation(Placement& placement) : _placement(placement) {}

  void Step(const Vector3& gravity, float frames);  // see BodyMotion::BeginMotion

  // Two solid pieces that touched or nearly did in the last step.
  struct Meeting {
    const Piece* first;  // of a dynamic body
    const Piece* second;
    int firstNumber, secondNumber;  // of the pieces, which may be gone one step later
    Vector3 relativeVelocity;       // the second's less the first's, before the impact
    bool isSeam = false;            // of a surface on which the first one already is: nothing to run into
    bool hasTouched = false;
  };
  const std::vector<Meeting>& Meetings() const { return _meetings; }
  const ShapeTouch& TouchOf(const Meeting& meeting) const { return _touching[&meeting - _meetings.data()].touch; }

 private:
  struct Obstacle {
    Arrival arrival;
    Vector3 motion;                       // of the obstacle itself, in the step
    const BodyMotion* movable = nullptr;  // when it can be pushed
  };

  // What a body may touch in this step.
  struct Neighbour {
    Four min, max;  // of its box, with its reach
    const Piece* piece;
    float reach;
  };

  void BeginMotion(const Vector3& gravity, float frames);
  void WakeTouched();
  void FindNear(const BodyMotion& body, const Vector3& motion);
  void FindMeetings(const BodyMotion& body);
  void FindNeighbours(const BodyMotion& body);
  void Meet(const Piece& own, const Neighbour& neighbour);
  void DropSeams(size_t begin);
  void RememberImpulses(BodyMotion& body, size_t begin);
  bool IsSeam(size_t touched, size_t surface) const;
  void KeepMeetings(BodyMotion& body);
  void Solve();
  void FindRest();
  void FinishMotion();
  Vector3 FreeMotion(const BodyMotion& body, const Vector3& motion);
  Obstacle FirstObstacle(const BodyMotion& body, const Vector3& gone, const Vector3& rest, float left) const;

  Placement& _placement;
  ContactSolver _solver;
  std::vector<BodyMotion*> _bodies;       // which this step is about, in the order of their numbers
  std::vector<MovingBody> _moving;        // the same
  std::vector<TouchingBodies> _touching;  // one for each meeting
  std::vector<Meeting> _meetings;
  std::vector<TouchingBodies> _formerTouching;  // both of the last step
  std::vector<Meeting> _formerMeetings;
  // Kept for their memory.
  std::vector<const Piece*> _near;
  std::vector<Neighbour> _neighbours;
  std::vector<const Neighbour*> _beside;
};
