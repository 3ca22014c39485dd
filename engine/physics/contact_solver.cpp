#include "engine/physics/contact_solver.h"

#include <algorithm>
#include <limits>
#include <numeric>

namespace {

constexpr float WarmStart = 0.95f;    // of a guess; with 1, what is jammed would be pressed ever harder
constexpr float Correction = 0.1f;    // part of an overlap that goes in one step; when it is more, high piles tremble
constexpr float DeepOverlap = 0.04f;  // metres: the way out of a deeper one gives no speed
constexpr float SlowImpact = 0.2f;    // metres per second: too slow to bounce
constexpr float PartingTurn = 0.1f;   // of the turn that parts an overlap
constexpr float Settled = 1e-2f;      // metres per second with which bodies may still move into each other
constexpr float Infinity = std::numeric_limits<float>::infinity();

int GroupOf(std::vector<int>& groups, int body) {
  while (groups[body] != body) body = groups[body] = groups[groups[body]];
  return body;
}

Four Converted(const Vector3& v) { return Four{v.x, v.y, v.z, 0}; }
Vector3 Converted(Four v) { return {v[0], v[1], v[2]}; }
float Sum(Four v) {
  v += __builtin_shufflevector(v, v, 2, 3, 0, 1);
  return v[0] + v[1];
}

float Inverse(float value) { return value > 0 ? 1 / value : 0; }

// Two directions across the normal, the first one along which the bodies slide.
std::pair<Vector3, Vector3> Across(const Vector3& normal, const Vector3& velocity) {
  Vector3 first = Normalised(velocity - ProjectOn(velocity, normal));
  if (first == Vector3::Zero)
    first = Normalised(Cross(normal, std::abs(normal.x) > 0.7f ? Vector3::Up : Vector3::Right));
  return {first, Cross(first, normal)};
}

}  // namespace

// With which the first one leaves the second.
inline float ContactSolver::SpeedOf(const Push& push, const Motions& motions) {
  const Motion &first = motions[push.first], &second = motions[push.second];
  return Sum(push.direction * (first.velocity - second.velocity) + push.armOfFirst * first.spin -
             push.armOfSecond * second.spin);
}

inline void ContactSolver::Apply(const Push& push, Motions& motions, float impulse) {
  Motion &first = motions[push.first], &second = motions[push.second];
  first.velocity += push.wayOfFirst * impulse;
  first.spin += push.turnOfFirst * impulse;
  second.velocity -= push.wayOfSecond * impulse;
  second.spin -= push.turnOfSecond * impulse;
}

// Brings them to that speed, as far as the impulse may. Answers by how much the speed had to change.
inline float ContactSolver::SolvePush(const Push& push, Motions& motions, float speed, float& impulse, float least,
                                      float most) {
  const float missing = (speed - SpeedOf(push, motions)) * push.inertia;
  const float before = std::exchange(impulse, std::clamp(impulse + missing, least, most));
  Apply(push, motions, impulse - before);
  return std::abs(impulse - before) / push.inertia;
}

void ContactSolver::Solve(std::span<MovingBody> bodies, std::span<TouchingBodies> touching, float seconds) {
  _seconds = seconds;
  Begin(bodies);
  FindGroups(bodies, touching);
  for (size_t begin = 0, end; begin < _order.size(); begin = end) {
    for (end = begin; end < _order.size() && _order[end].group == _order[begin].group;) ++end;
    SolveGroup(bodies, touching, std::span(_order).subspan(begin, end - begin));
  }
  for (size_t i = 0; i < bodies.size(); ++i) {
    MovingBody& body = bodies[i];
    if (body.mass == 0) continue;
    body.velocity = Converted(_motions[i].velocity);
    body.spin = Converted(_motions[i].spin);
    body.centre += Converted(_partings[i].velocity) * seconds;
    const Vector3 spin = Converted(_partings[i].spin);
    const float turn = Length(spin) * seconds;
    if (turn == 0) continue;
    body.rotation = Normalised(Quaternion::AngleAxis(turn * PartingTurn * RadiansToDegrees, spin) * body.rotation);
  }
}

void ContactSolver::Begin(std::span<const MovingBody> bodies) {
  _bodies.assign(bodies.size() + 1, {});
  _motions.assign(bodies.size() + 1, {});
  _partings.assign(bodies.size() + 1, {});
  for (size_t i = 0; i < bodies.size(); ++i) {
    const MovingBody& body = bodies[i];
    _motions[i] = {Converted(body.velocity), Converted(body.spin)};
    if (body.mass == 0) continue;
    _bodies[i].inverseMass = 1 / body.mass;
    if (body.inertia == Vector3::Zero) continue;
    const Quaternion back = Inverse(body.rotation);
    const Vector3 lightness{Inverse(body.inertia.x), Inverse(body.inertia.y), Inverse(body.inertia.z)};
    auto turn = [&](const Vector3& axis) { return Converted(body.rotation * Scale(back * axis, lightness)); };
    _bodies[i].turns[0] = turn(Vector3::Right);
    _bodies[i].turns[1] = turn(Vector3::Up);
    _bodies[i].turns[2] = turn(Vector3::Forward);
  }
}

void ContactSolver::FindGroups(std::span<const MovingBody> bodies, std::span<const TouchingBodies> touching) {
  _groups.resize(bodies.size());
  std::iota(_groups.begin(), _groups.end(), 0);
  for (const TouchingBodies& pair : touching) {
    if (pair.second != TouchingBodies::Ground && bodies[pair.second].mass > 0) {
      _groups[GroupOf(_groups, pair.second)] = GroupOf(_groups, pair.first);
    }
  }
  // The last one that is asked gets its way: whoever is crushed is pressed into what moves, never through the ground.
  auto rank = [&](const TouchingBodies& pair) {
    return pair.second == TouchingBodies::Ground || bodies[pair.second].mass > 0 ? 1 : 0;
  };
  _order.clear();
  for (int i = 0; i < static_cast<int>(touching.size()); ++i) {
    const TouchingBodies& pair = touching[i];
    const bool canMove = bodies[pair.first].mass > 0;
    if (canMove && pair.touch.count > 0) _order.push_back({GroupOf(_groups, pair.first), rank(pair), i});
  }
  std::sort(_order.begin(), _order.end());
}

// Each group by itself: most are a single car on its wheels, and solved after an iteration or two.
void ContactSolver::SolveGroup(std::span<const MovingBody> bodies, std::span<TouchingBodies> touching,
                               std::span<const Place> group) {
  _pushes.clear();
  _rubbing.clear();
  int iterations = 1;
  for (const Place& place : group) {
    const TouchingBodies& pair = touching[place.pair];
    AddPushes(bodies, pair);
    iterations = std::max(iterations, bodies[pair.first].iterations);
    if (pair.second != TouchingBodies::Ground) iterations = std::max(iterations, bodies[pair.second].iterations);
  }
  for (const Push& push : _pushes) Apply(push, _motions, push.impulse);
  for (int i = 0; i < iterations; ++i) {
    float change = 0;
    for (Push& push : _pushes) {
      change = std::max(change, SolvePush(push, _motions, push.speed, push.impulse, 0, Infinity));
    }
    for (Push& push : _rubbing) {
      const float most = push.friction * _pushes[push.holder].impulse;
      change = std::max(change, SolvePush(push, _motions, 0, push.impulse, -most, most));
    }
    if (change <= Settled) break;
  }
  PartOverlaps(iterations);
  const Push* push = _pushes.data();
  for (const Place& place : group) {
    TouchingBodies& pair = touching[place.pair];
    for (int p = 0; p < pair.touch.count; ++p) pair.impulse[p] = (push++)->impulse;
  }
}

// ---- Pushes

void ContactSolver::AddPushes(std::span<const MovingBody> bodies, const TouchingBodies& pair) {
  for (int i = 0; i < pair.touch.count; ++i) {
    const ShapeTouch::Point& point = pair.touch.points[i];
    Push push = MakePush(bodies, pair, point, pair.touch.normal);
    const float approach = -SpeedOf(push, _motions);
    if (approach > SlowImpact) push.speed = approach * pair.bounce;
    if (point.gap > 0) {
      push.speed -= point.gap / _seconds;  // they may come as near as that
    } else if (point.gap > -DeepOverlap) {
      push.speed -= point.gap * Correction / _seconds;
    } else {
      push.overlap = -point.gap;
    }
    push.impulse = pair.impulse[i] * WarmStart;
    _pushes.push_back(push);
    if (pair.friction <= 0) continue;

    auto velocityOf = [&](int number) {
      const Motion& motion = _motions[number];
      return Converted(motion.velocity) + Cross(Converted(motion.spin), point.position - bodies[number].centre);
    };
    const Vector3 ofSecond = pair.second == TouchingBodies::Ground ? Vector3::Zero : velocityOf(pair.second);
    const auto directions = Across(pair.touch.normal, velocityOf(pair.first) - ofSecond);
    for (const Vector3& direction : {directions.first, directions.second}) {
      Push rubbing = MakePush(bodies, pair, point, direction);
      rubbing.friction = pair.friction;
      rubbing.holder = static_cast<int>(_pushes.size()) - 1;
      _rubbing.push_back(rubbing);
    }
  }
}

ContactSolver::Push ContactSolver::MakePush(std::span<const MovingBody> bodies, const TouchingBodies& pair,
                                            const ShapeTouch::Point& point, const Vector3& direction) const {
  Push push{pair.first, pair.second, Converted(direction)};
  // Answers by how much it gives way.
  auto take = [&](int number, const Vector3& place, Four& arm, Four& way, Four& turn) {
    const Body& body = _bodies[number];
    const Vector3 lever = Cross(place - bodies[number].centre, direction);
    arm = Converted(lever);
    way = push.direction * body.inverseMass;
    turn = body.turns[0] * lever.x + body.turns[1] * lever.y + body.turns[2] * lever.z;
    return body.inverseMass + Sum(turn * arm);
  };
  const Vector3 onFirst = point.position + pair.touch.normal * point.gap;
  float lightness = take(pair.first, onFirst, push.armOfFirst, push.wayOfFirst, push.turnOfFirst);
  if (pair.second == TouchingBodies::Ground) {
    push.second = static_cast<int>(bodies.size());
  } else {
    lightness += take(pair.second, point.position, push.armOfSecond, push.wayOfSecond, push.turnOfSecond);
  }
  push.inertia = 1 / lightness;
  return push;
}

void ContactSolver::PartOverlaps(int iterations) {
  for (int i = 0; i < iterations; ++i) {
    float change = 0;
    for (Push& push : _pushes) {
      if (push.overlap == 0) continue;
      const float speed = push.overlap * Correction / _seconds;
      change = std::max(change, SolvePush(push, _partings, speed, push.parting, 0, Infinity));
    }
    if (change <= Settled) break;
  }
}
