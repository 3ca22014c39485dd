#include "engine/physics/contact_solver.h"

#include <BulletCollision/NarrowPhaseCollision/btPersistentManifold.h>
#include <BulletDynamics/ConstraintSolver/btSequentialImpulseConstraintSolver.h>
#include <BulletDynamics/Dynamics/btRigidBody.h>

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

void Fill(btPersistentManifold& target, const TouchingBodies& pair) {
  const btVector3 normal = Converted(pair.touch.normal);
  target.setNumContacts(pair.touch.count);
  for (int i = 0; i < pair.touch.count; ++i) {
    const Touch::Point& from = pair.touch.points[i];
    btManifoldPoint& point = target.getContactPoint(i) = btManifoldPoint({}, {}, normal, from.gap);
    point.m_positionWorldOnB = Converted(from.position);
    point.m_positionWorldOnA = point.m_positionWorldOnB + normal * from.gap;
    point.m_combinedFriction = pair.friction;
    point.m_combinedRestitution = pair.bounce;
    point.m_appliedImpulse = pair.impulse[i];
  }
}

}  // namespace

struct ContactSolver::Workspace {
  Workspace() {
    ground.setCollisionFlags(btCollisionObject::CF_STATIC_OBJECT);
    info.m_numIterations = 10;
    info.m_solverMode = SOLVER_USE_WARMSTARTING | SOLVER_SIMD | SOLVER_USE_2_FRICTION_DIRECTIONS;
  }
  void MakeRoom(size_t bodyCount, size_t pairCount) {
    while (bodies.size() < bodyCount) {
      bodies.push_back(std::make_unique<btRigidBody>(1, nullptr, nullptr));
      bodies.back()->setFlags(0);  // a spinning body keeps its spin
      bodyPointers.push_back(bodies.back().get());
    }
    while (pairs.size() < pairCount) {
      pairs.push_back(std::make_unique<btPersistentManifold>());
      pairs.back()->setContactProcessingThreshold(BT_LARGE_FLOAT);
      pairPointers.push_back(pairs.back().get());
    }
  }

  btSequentialImpulseConstraintSolver solver;
  btContactSolverInfo info;
  btCollisionObject ground;
  std::vector<std::unique_ptr<btRigidBody>> bodies;
  std::vector<std::unique_ptr<btPersistentManifold>> pairs;
  std::vector<btCollisionObject*> bodyPointers;
  std::vector<btPersistentManifold*> pairPointers;
};

ContactSolver::ContactSolver() : _workspace(std::make_unique<Workspace>()) {}
ContactSolver::~ContactSolver() = default;

void ContactSolver::Solve(std::span<MovingBody> bodies, std::span<TouchingBodies> touching, float seconds) {
  Workspace& w = *_workspace;
  w.MakeRoom(bodies.size(), touching.size());
  for (size_t i = 0; i < bodies.size(); ++i) Fill(*w.bodies[i], bodies[i]);
  for (size_t i = 0; i < touching.size(); ++i) {
    const int second = touching[i].second;
    w.pairs[i]->setBodies(w.bodyPointers[touching[i].first],
                          second == TouchingBodies::Ground ? &w.ground : w.bodyPointers[second]);
    Fill(*w.pairs[i], touching[i]);
  }

  w.info.m_timeStep = seconds;
  w.solver.solveGroup(w.bodyPointers.data(), static_cast<int>(bodies.size()), w.pairPointers.data(),
                      static_cast<int>(touching.size()), nullptr, 0, w.info, nullptr, nullptr);

  for (size_t i = 0; i < bodies.size(); ++i) {
    const btRigidBody& from = *w.bodies[i];
    if (bodies[i].mass <= 0) continue;
    bodies[i].velocity = Converted(from.getLinearVelocity());
    bodies[i].spin = Converted(from.getAngularVelocity());
    bodies[i].centre = Converted(from.getWorldTransform().getOrigin());
    bodies[i].rotation = Converted(from.getWorldTransform().getRotation());
  }
  for (size_t i = 0; i < touching.size(); ++i) {
    for (int p = 0; p < touching[i].touch.count; ++p) {
      touching[i].impulse[p] = w.pairs[i]->getContactPoint(p).getAppliedImpulse();
    }
  }
}
