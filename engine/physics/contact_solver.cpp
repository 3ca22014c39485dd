#include "engine/physics/contact_solver.h"

#include <algorithm>
#include <numeric>

namespace {

constexpr float WarmStart = 0.95f;    // of a guess; with 1, what is jammed would be pressed ever harder
constexpr float Correction = 0.1f;    // part of an overlap that goes in one step; when it is more, high piles tremble
constexpr float DeepOverlap = 0.04f;  // metres: the way out of a deeper one gives no speed
constexpr float SlowImpact = 0.2f;    // metres per second: too slow to bounce
constexpr float PartingTurn = 0.1f;   // of the turn that parts an overlap
constexpr float Settled = 1e-2f;      // metres per second with which bodies may still move into each other

int GroupOf(std::vector<int>& groups, int body) {
  while (groups[body] != body) body = groups[body] = groups[groups[body]];
  return body;
}

float Sum(Four v) {
  v += __builtin_shufflevector(v, v, 2, 3, 0, 1);
  return v[0] + v[1];
}

// Without a branch, which nobody could guess.
float Greater(float a, float b) { return a < b ? b : a; }
float Lesser(float a, float b) { return b < a ? b : a; }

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
  const Motion& first = motions[push.first];
  if (push.second == TouchingBodies::Ground) {
    return Sum(push.direction * first.velocity + push.armOfFirst * first.spin);
  }
  const Motion& second = motions[push.second];
  return Sum(push.direction * (first.velocity - second.velocity) + push.armOfFirst * first.spin -
             push.armOfSecond * second.spin);
}

inline void ContactSolver::Apply(const Push& push, Motions& motions, float impulse) {
  Motion& first = motions[push.first];
  first.velocity += push.wayOfFirst * impulse;
  first.spin += push.turnOfFirst * impulse;
  if (push.second == TouchingBodies::Ground) return;
  Motion& second = motions[push.second];
  second.velocity -= push.wayOfSecond * impulse;
  second.spin -= push.turnOfSecond * impulse;
}

// Brings them to that speed, as far as the impulse may. Answers by how much the speed had to change.
inline float ContactSolver::SolvePush(const Push& push, Motions& motions, float speed, float& impulse) {
  const float missing = (speed - SpeedOf(push, motions)) * push.inertia;
  const float before = impulse;
  impulse = Lesser(Greater(before + missing, push.least), push.most);
  Apply(push, motions, impulse - before);
  return std::abs(impulse - before) / push.inertia;
}

void ContactSolver::Solve(std::span<MovingBody> bodies, std::span<TouchingBodies> touching, float seconds) {
  _seconds = seconds;
  Begin(bodies);
  FindGroups(bodies, touching);
  int begin = 0;
  for (size_t group = 0; group < bodies.size(); ++group) {
    const int end = _ends[2 * group + 1];
    if (end > begin) SolveGroup(bodies, touching, std::span(_order).subspan(begin, end - begin));
    begin = end;
  }
  for (size_t i = 0; i < bodies.size(); ++i) {
    MovingBody& body = bodies[i];
    if (body.mass == 0) continue;
    body.velocity = AsVector(_motions[i].velocity);
    body.spin = AsVector(_motions[i].spin);
    body.centre += AsVector(_partings[i].velocity) * seconds;
    const Vector3 spin = AsVector(_partings[i].spin);
    const float turn = Length(spin) * seconds;
    if (turn == 0) continue;
    body.rotation = Normalised(Quaternion::AngleAxis(turn * PartingTurn * RadiansToDegrees, spin) * body.rotation);
  }
}

void ContactSolver::Begin(std::span<const MovingBody> bodies) {
  _bodies.assign(bodies.size(), {});
  _motions.assign(bodies.size(), {});
  _partings.assign(bodies.size(), {});
  for (size_t i = 0; i < bodies.size(); ++i) {
    const MovingBody& body = bodies[i];
    _motions[i] = {AsFour(body.velocity), AsFour(body.spin)};
    if (body.mass == 0) continue;
    _bodies[i].inverseMass = 1 / body.mass;
    if (body.inertia == Vector3::Zero) continue;
    const Quaternion back = Inverse(body.rotation);
    const Vector3 lightness{Inverse(body.inertia.x), Inverse(body.inertia.y), Inverse(body.inertia.z)};
    auto turn = [&](const Vector3& axis) { return AsFour(body.rotation * Scale(back * axis, lightness)); };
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
  auto placeOf = [&](const TouchingBodies& pair) {
    const bool isLast = pair.second == TouchingBodies::Ground || bodies[pair.second].mass > 0;
    return 2 * GroupOf(_groups, pair.first) + (isLast ? 1 : 0);
  };
  auto forEach = [&](auto call) {
    for (int i = 0; i < static_cast<int>(touching.size()); ++i) {
      if (touching[i].touch.count > 0 && bodies[touching[i].first].mass > 0) call(placeOf(touching[i]), i);
    }
  };
  _ends.assign(2 * bodies.size() + 1, 0);
  forEach([&](int place, int) { ++_ends[place + 1]; });
  std::partial_sum(_ends.begin(), _ends.end(), _ends.begin());
  _order.resize(_ends.back());
  forEach([&](int place, int pair) { _order[_ends[place]++] = pair; });
}

// Each group by itself: most are a single car on its wheels, and solved after an iteration or two.
void ContactSolver::SolveGroup(std::span<const MovingBody> bodies, std::span<TouchingBodies> touching,
                               std::span<const int> group) {
  _pushes.clear();
  _rubbing.clear();
  int iterations = 1;
  for (int number : group) {
    const TouchingBodies& pair = touching[number];
    AddPushes(bodies, pair);
    iterations = std::max(iterations, bodies[pair.first].iterations);
    if (pair.second != TouchingBodies::Ground) iterations = std::max(iterations, bodies[pair.second].iterations);
  }
  for (const Push& push : _pushes) Apply(push, _motions, push.impulse);
  for (int i = 0; i < iterations; ++i) {
    float change = 0;
    for (Push& push : _pushes) {
      change = Greater(change, SolvePush(push, _motions, push.speed, push.impulse));
    }
    for (Push& push : _rubbing) {
      push.most = push.friction * _pushes[push.holder].impulse;
      push.least = -push.most;
      change = Greater(change, SolvePush(push, _motions, 0, push.impulse));
    }
    if (change <= Settled) break;
  }
  PartOverlaps(iterations);
  const Push* push = _pushes.data();
  for (int number : group) {
    TouchingBodies& pair = touching[number];
    for (int p = 0; p < pair.touch.count; ++p) pair.impulse[p] = (push++)->impulse;
  }
}

// ---- Pushes

void ContactSolver::AddPushes(std::span<const MovingBody> bodies, const TouchingBodies& pair) {
  for (int i = 0; i < pair.touch.count; ++i) {
    const ShapeTouch::Point& point = pair.touch.points[i];
    Push& push = _pushes.emplace_back(pair.first, pair.second);
    Aim(push, bodies, point, pair.touch.normal, pair.touch.normal);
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
    if (pair.friction <= 0) continue;

    auto velocityOf = [&](int number) {
      const Motion& motion = _motions[number];
      return AsVector(motion.velocity) + Cross(AsVector(motion.spin), point.position - bodies[number].centre);
    };
    const Vector3 ofSecond = pair.second == TouchingBodies::Ground ? Vector3::Zero : velocityOf(pair.second);
    const auto directions = Across(pair.touch.normal, velocityOf(pair.first) - ofSecond);
    for (const Vector3& direction : {directions.first, directions.second}) {
      Push& rubbing = _rubbing.emplace_back(pair.first, pair.second);
      Aim(rubbing, bodies, point, pair.touch.normal, direction);
      rubbing.friction = pair.friction;
      rubbing.holder = static_cast<int>(_pushes.size()) - 1;
    }
  }
}

void ContactSolver::Aim(Push& push, std::span<const MovingBody> bodies, const ShapeTouch::Point& point,
                        const Vector3& normal, const Vector3& direction) const {
  push.direction = AsFour(direction);
  // Answers by how much it gives way.
  auto take = [&](int number, const Vector3& place, Four& arm, Four& way, Four& turn) {
    const Body& body = _bodies[number];
    const Vector3 lever = Cross(place - bodies[number].centre, direction);
    arm = AsFour(lever);
    way = push.direction * body.inverseMass;
    turn = body.turns[0] * lever.x + body.turns[1] * lever.y + body.turns[2] * lever.z;
    return body.inverseMass + Sum(turn * arm);
  };
  float lightness =
      take(push.first, point.position + normal * point.gap, push.armOfFirst, push.wayOfFirst, push.turnOfFirst);
  if (push.second != TouchingBodies::Ground) {
    lightness += take(push.second, point.position, push.armOfSecond, push.wayOfSecond, push.turnOfSecond);
  }
  push.inertia = 1 / lightness;
}

void ContactSolver::PartOverlaps(int iterations) {
  for (int i = 0; i < iterations; ++i) {
    float change = 0;
    for (Push& push : _pushes) {
      if (push.overlap == 0) continue;
      const float speed = push.overlap * Correction / _seconds;
      change = Greater(change, SolvePush(push, _partings, speed, push.parting));
    }
    if (change <= Settled) break;
  }
}
