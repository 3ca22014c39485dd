#include "engine/physics/contact_solver.h"

#include <BulletCollision/NarrowPhaseCollision/btPersistentManifold.h>
#include <BulletDynamics/ConstraintSolver/btSequentialImpulseConstraintSolver.h>
#include <BulletDynamics/Dynamics/btRigidBody.h>

#include <algorithm>
#include <numeric>
#include <vector>

namespace {

btVector3 Converted(const Vector3& v) { return {v.x, v.y, v.z}; }
btQuaternion Converted(const Quaternion& q) { return {q.x, q.y, q.z, q.w}; }
Vector3 Converted(const btVector3& v) { return {v.x(), v.y(), v.z()}; }
Quaternion Converted(const btQuaternion& q) { return {q.x(), q.y(), q.z(), q.w()}; }

void Fill(btRigidBody& target, const MovingBody& body) {
  target.setMassProps(body.mass, Converted(body.inertia));
  target.setCollisionFlags(body.mass > 0 ? 0 : btCollisionObject::CF_KINEMATIC_OBJECT);
  target.setWorldTransform(btTransform(Converted(body.rotation), Converted(body.centre)));
  target.setLinearVelocity(Converted(body.velocity));
  target.setAngularVelocity(Converted(body.spin));
  target.updateInertiaTensor();
}

void TakeOver(const btRigidBody& solved, MovingBody& body) {
  if (body.mass <= 0) return;
  body.velocity = Converted(solved.getLinearVelocity());
  body.spin = Converted(solved.getAngularVelocity());
  body.centre = Converted(solved.getWorldTransform().getOrigin());
  body.rotation = Converted(solved.getWorldTransform().getRotation());
}

void Fill(btPersistentManifold& target, const TouchingBodies& pair) {
  const btVector3 normal = Converted(pair.touch.normal), nowhere(0, 0, 0);  // the solver needs no local points
  target.setNumContacts(pair.touch.count);
  for (int i = 0; i < pair.touch.count; ++i) {
    const Touch::Point& from = pair.touch.points[i];
    btManifoldPoint& point = target.getContactPoint(i) = btManifoldPoint(nowhere, nowhere, normal, from.gap);
    point.m_positionWorldOnB = Converted(from.position);
    point.m_positionWorldOnA = point.m_positionWorldOnB + normal * from.gap;
    point.m_combinedFriction = pair.friction;
    point.m_combinedRestitution = pair.bounce;
    point.m_appliedImpulse = pair.impulse[i];
  }
}

// The number of the group that a body belongs to: groups do not touch each other.
int GroupOf(std::vector<int>& groups, int body) {
  while (groups[body] != body) body = groups[body] = groups[groups[body]];
  return body;
}

}  // namespace

struct ContactSolver::Workspace {
  Workspace() {
    ground.setCollisionFlags(btCollisionObject::CF_STATIC_OBJECT);
    info.m_warmstartingFactor = 0.95f;  // with 1, what is jammed would be pressed ever harder
    info.m_erp2 = 0.1f;                 // part of an overlap that goes in one step; when it is more, high piles tremble
    info.m_leastSquaresResidualThreshold =
        1e-5f;  // square of the speed with which bodies may still move into each other
  }
  void MakeRoom(size_t bodyCount, size_t pairCount) {
    while (bodies.size() < bodyCount) {
      bodies.push_back(std::make_unique<btRigidBody>(1, nullptr, nullptr));
      bodies.back()->setFlags(0);  // a spinning body keeps its spin
      bodies.back()->setUserIndex(static_cast<int>(bodies.size()) - 1);
    }
    while (pairs.size() < pairCount) {
      pairs.push_back(std::make_unique<btPersistentManifold>());
      pairs.back()->setContactProcessingThreshold(BT_LARGE_FLOAT);
    }
  }

  void FindGroups(std::span<const MovingBody> bodies, std::span<const TouchingBodies> touching);
  void SolveGroup(std::span<MovingBody> moving, std::span<const TouchingBodies> touching, size_t begin, size_t end);
  btCollisionObject* Join(std::span<const MovingBody> moving, int body);

  btSequentialImpulseConstraintSolver solver;
  btContactSolverInfo info;
  btCollisionObject ground;
  std::vector<std::unique_ptr<btRigidBody>> bodies;
  std::vector<std::unique_ptr<btPersistentManifold>> pairs;

  std::vector<int> groups;  // of the bodies
  struct Place {
    int group, rank, pair;
    auto operator<=>(const Place&) const = default;
  };
  std::vector<Place> order;  // of the pairs, sorted
  std::vector<btCollisionObject*> groupBodies;
  std::vector<btPersistentManifold*> groupPairs;
};

ContactSolver::ContactSolver() : _workspace(std::make_unique<Workspace>()) {}
ContactSolver::~ContactSolver() = default;

void ContactSolver::Workspace::FindGroups(std::span<const MovingBody> bodies,
                                          std::span<const TouchingBodies> touching) {
  groups.resize(bodies.size());
  std::iota(groups.begin(), groups.end(), 0);
  for (const TouchingBodies& pair : touching) {
    if (pair.second != TouchingBodies::Ground && bodies[pair.second].mass > 0) {
      groups[GroupOf(groups, pair.second)] = GroupOf(groups, pair.first);
    }
  }
  // The last one that is asked gets its way: whoever is crushed is pressed into what moves, never through the ground.
  auto rank = [&](const TouchingBodies& pair) {
    return pair.second == TouchingBodies::Ground || bodies[pair.second].mass > 0 ? 1 : 0;
  };
  order.clear();
  for (int i = 0; i < static_cast<int>(touching.size()); ++i) {
    const bool canMove = bodies[touching[i].first].mass > 0;
    if (canMove && touching[i].touch.count > 0)
      order.push_back({GroupOf(groups, touching[i].first), rank(touching[i]), i});
  }
  std::sort(order.begin(), order.end());
}

btCollisionObject* ContactSolver::Workspace::Join(std::span<const MovingBody> moving, int body) {
  btCollisionObject* joining = body == TouchingBodies::Ground ? &ground : bodies[body].get();
  if (std::find(groupBodies.begin(), groupBodies.end(), joining) == groupBodies.end()) {
    if (body != TouchingBodies::Ground) Fill(*bodies[body], moving[body]);
    groupBodies.push_back(joining);
  }
  return joining;
}

// Each group by itself: most are a single car on its wheels, and solved after an iteration or two.
void ContactSolver::Workspace::SolveGroup(std::span<MovingBody> moving, std::span<const TouchingBodies> touching,
                                          size_t begin, size_t end) {
  groupBodies.clear();
  groupPairs.clear();
  info.m_numIterations = 1;
  bool hasFriction = false;
  for (size_t i = begin; i < end; ++i) {
    const TouchingBodies& pair = touching[order[i].pair];
    btPersistentManifold* points = pairs[order[i].pair].get();
    Fill(*points, pair);
    points->setBodies(Join(moving, pair.first), Join(moving, pair.second));
    groupPairs.push_back(points);
    hasFriction |= pair.friction > 0;
    info.m_numIterations = std::max(info.m_numIterations, moving[pair.first].iterations);
    if (pair.second != TouchingBodies::Ground) {
      info.m_numIterations = std::max(info.m_numIterations, moving[pair.second].iterations);
    }
  }
  // Wheels slide: they need no second direction of friction.
  constexpr int Mode = SOLVER_USE_WARMSTARTING | SOLVER_SIMD;
  info.m_solverMode = hasFriction ? Mode | SOLVER_USE_2_FRICTION_DIRECTIONS : Mode;
  solver.solveGroup(groupBodies.data(), static_cast<int>(groupBodies.size()), groupPairs.data(),
                    static_cast<int>(groupPairs.size()), nullptr, 0, info, nullptr, nullptr);
  for (const btCollisionObject* solved : groupBodies) {
    if (solved != &ground) TakeOver(*btRigidBody::upcast(solved), moving[solved->getUserIndex()]);
  }
}

void ContactSolver::Solve(std::span<MovingBody> bodies, std::span<TouchingBodies> touching, float seconds) {
  Workspace& w = *_workspace;
  w.MakeRoom(bodies.size(), touching.size());
  w.info.m_timeStep = seconds;
  w.FindGroups(bodies, touching);
  for (size_t begin = 0, end; begin < w.order.size(); begin = end) {
    for (end = begin; end < w.order.size() && w.order[end].group == w.order[begin].group;) ++end;
    w.SolveGroup(bodies, touching, begin, end);
  }

  for (const Workspace::Place& place : w.order) {
    TouchingBodies& pair = touching[place.pair];
    for (int p = 0; p < pair.touch.count; ++p) {
      pair.impulse[p] = w.pairs[place.pair]->getContactPoint(p).getAppliedImpulse();
    }
  }
}
