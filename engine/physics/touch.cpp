#include "engine/physics/touch.h"

#include <algorithm>
#include <limits>

namespace {

constexpr float Infinity = std::numeric_limits<float>::infinity();

// Looks no further once something lies so low that the direction is of no interest.
float Lowest(const std::vector<Vector3>& corners, const Vector3& direction, float tooLow) {
  float lowest = Infinity;
  for (const Vector3& corner : corners) {
    lowest = std::min(lowest, Dot(corner, direction));
    if (lowest <= tooLow) break;
  }
  return lowest;
}

// ---- Bodies with flat faces: when they are apart, some face or some pair of edges shows it.

struct Separation {
  float width = -Infinity;
  int face = -1;               // of the body that it belongs to,
  int edgeA = -1, edgeB = -1;  // or the two edges
  Vector3 normal;              // away from that body; of edges, from b to a
};

// Gives up at the first face with so wide a gap, since the two cannot touch then.
Separation WidestFace(const ConvexShape& body, const ConvexShape& other, const Vector3& shiftOfOther,
                      float enough = Infinity) {
  Separation widest;
  const auto& planes = body.Planes();
  for (int i = 0; i < static_cast<int>(planes.size()); ++i) {
    const Vector3& normal = planes[i].normal;
    const float offset = planes[i].offset - Dot(shiftOfOther, normal);
    const float width = Lowest(other.Corners(), normal, widest.width + offset) - offset;
    if (width > widest.width) widest = {width, i, -1, -1, normal};
    if (width > enough) break;
  }
  return widest;
}

// Whether the deepest corner of the other body lies so far inside of the face that no tilted direction could show a
// wider gap. It mostly does, and that spares the search among pairs of edges, which is long for round bodies.
bool SettlesIt(const Separation& widest, const ConvexShape& body, const ConvexShape& other,
               const Vector3& shiftOfOther) {
  constexpr float Equal = 1e-3f;  // corners that are as deep
  const ConvexShape::Plane& plane = body.Planes()[widest.face];
  const auto& loop = body.GetForm().faces[widest.face];
  const float inside = Equal + std::max(0.0f, -widest.width);
  return std::any_of(other.Corners().begin(), other.Corners().end(), [&](const Vector3& corner) {
    const Vector3 point = corner + shiftOfOther;
    if (plane.Height(point) > widest.width + Equal) return false;
    for (size_t i = 0; i < loop.size(); ++i) {
      const Vector3 &a = body.Corners()[loop[i]], edge = body.Corners()[loop[(i + 1) % loop.size()]] - a;
      const float height = Dot(Cross(edge, plane.normal), point - a);
      if (height > 0 || height * height < inside * inside * LengthSquared(edge)) return false;
    }
    return true;
  });
}

// Those at which the body can be nearest to the other one: a face beside them looks at its middle. All of them when the
// two lie deep in each other.
std::vector<int> EdgesTowards(const ConvexShape& body, const ConvexShape& other, const Vector3& shiftOfOther,
                              float gap) {
  const Vector3 middle = other.Centre() + shiftOfOther;
  const bool areDeep = gap < -other.InnerRadius();
  std::vector<char> looks;  // for each face
  looks.reserve(body.Planes().size());
  for (const ConvexShape::Plane& plane : body.Planes()) looks.push_back(areDeep || plane.Height(middle) > 0);
  std::vector<int> edges;
  const auto& all = body.GetForm().edges;
  for (int i = 0; i < static_cast<int>(all.size()); ++i) {
    if (looks[all[i].along] || looks[all[i].against]) edges.push_back(i);
  }
  return edges;
}

// Only what is wider than the faces' gap. That can lie only between two edges that touch if the bodies are pushed
// together: the normals of the faces beside them, as points on a sphere, are the ends of two arcs that cross.
Separation WidestEdges(const ConvexShape& a, const ConvexShape& b, const Vector3& shiftOfA, float ofFaces) {
  Separation widest{ofFaces};
  const std::vector<int> edgesA = EdgesTowards(a, b, -shiftOfA, ofFaces),
                         edgesB = EdgesTowards(b, a, shiftOfA, ofFaces);
  std::vector<float> slopes(b.Planes().size());  // of the second one's faces, against an edge of the first one
  for (int i : edgesA) {
    const ConvexShape::Edge& edgeA = a.GetForm().edges[i];
    const Vector3 &startA = a.Corners()[edgeA.from], wayA = a.Corners()[edgeA.to] - startA;
    const Vector3 &along = a.Planes()[edgeA.along].normal, &against = a.Planes()[edgeA.against].normal;
    for (size_t f = 0; f < slopes.size(); ++f) slopes[f] = Dot(b.Planes()[f].normal, wayA);
    for (int j : edgesB) {
      const ConvexShape::Edge& edgeB = b.GetForm().edges[j];
      const float slope = slopes[edgeB.along];
      if (slope * slopes[edgeB.against] >= 0) continue;
      const Vector3 &startB = b.Corners()[edgeB.from], wayB = b.Corners()[edgeB.to] - startB;
      const float slopeOfA = Dot(against, wayB);
      if (slope * slopeOfA >= 0 || Dot(along, wayB) * slopeOfA >= 0) continue;
      Vector3 normal = Cross(wayA, wayB);
      if (LengthSquared(normal) < 1e-4f * LengthSquared(wayA) * LengthSquared(wayB)) continue;  // faces tell it better
      normal /= Dot(normal, startA - a.Centre()) > 0 ? -Length(normal) : Length(normal);
      const float width = Dot(normal, startA + shiftOfA - startB);
      if (width > widest.width) widest = {width, -1, i, j, normal};
    }
  }
  return widest;
}

// ---- Points of contact

ShapeTouch TouchOfEdges(const ConvexShape& a, const ConvexShape& b, const Separation& edges) {
  const ConvexShape::Edge &edgeA = a.GetForm().edges[edges.edgeA], &edgeB = b.GetForm().edges[edges.edgeB];
  const Vector3 &a0 = a.Corners()[edgeA.from], &a1 = a.Corners()[edgeA.to];
  const Vector3 &b0 = b.Corners()[edgeB.from], &b1 = b.Corners()[edgeB.to];
  // Where the second edge passes the plane through the first one and the normal.
  const Vector3 plane = Cross(a1 - a0, edges.normal);
  const float speed = Dot(b1 - b0, plane);
  const float part = speed == 0 ? 0.5f : Clamp01(Dot(a0 - b0, plane) / speed);
  ShapeTouch touch{edges.normal};
  touch.points[touch.count++] = {Lerp(b0, b1, part), edges.width};
  return touch;
}

struct Outline {
  static constexpr int Most = 64;
  Vector3 points[Most];
  int count = 0;
  void Add(const Vector3& point) {
    if (count < Most) points[count++] = point;
  }
};

// What of the outline lies behind the plane through a point.
void Cut(Outline& outline, const Vector3& normal, const Vector3& onPlane) {
  Outline rest;
  for (int i = 0; i < outline.count; ++i) {
    const Vector3 &from = outline.points[i], &to = outline.points[(i + 1) % outline.count];
    const float heightFrom = Dot(normal, from - onPlane), heightTo = Dot(normal, to - onPlane);
    if (heightFrom <= 0) rest.Add(from);
    if ((heightFrom < 0 && heightTo > 0) || (heightFrom > 0 && heightTo < 0)) {
      rest.Add(from + (to - from) * (heightFrom / (heightFrom - heightTo)));
    }
  }
  outline = rest;
}

// Keeps the deepest point and those that hold a body up best: far from it, and far to both sides of the two.
void KeepFour(const ShapeTouch::Point* points, int count, ShapeTouch& touch) {
  auto take = [&](auto worth) {
    const ShapeTouch::Point* best = nullptr;
    float most = 0;
    for (const ShapeTouch::Point* p = points; p != points + count; ++p) {
      const float value = worth(*p);
      if (!best || value > most) best = p, most = value;
    }
    touch.points[touch.count++] = *best;
  };
  if (count <= ShapeTouch::MostPoints) {
    touch.count = count;
    std::copy_n(points, count, touch.points);
    return;
  }
  const ShapeTouch::Point* kept = touch.points;
  take([](const ShapeTouch::Point& p) { return -p.gap; });
  take([&](const ShapeTouch::Point& p) { return LengthSquared(p.position - kept[0].position); });
  const Vector3 side = Cross(kept[1].position - kept[0].position, touch.normal);
  take([&](const ShapeTouch::Point& p) { return Dot(p.position - kept[0].position, side); });
  take([&](const ShapeTouch::Point& p) { return -Dot(p.position - kept[0].position, side); });
}

// The part of the other body's face that lies above this face.
ShapeTouch TouchOfFace(const ConvexShape& body, int face, const ConvexShape& other, float reach, bool bodyIsSecond) {
  const ConvexShape::Plane& plane = body.Planes()[face];
  const auto& otherPlanes = other.Planes();
  const auto opposite = std::min_element(otherPlanes.begin(), otherPlanes.end(), [&](auto& p, auto& q) {
    return Dot(p.normal, plane.normal) < Dot(q.normal, plane.normal);
  });
  Outline outline;
  for (int corner : other.GetForm().faces[opposite - otherPlanes.begin()]) outline.Add(other.Corners()[corner]);
  const auto& loop = body.GetForm().faces[face];
  for (size_t i = 0; i < loop.size() && outline.count > 0; ++i) {
    const Vector3 &a = body.Corners()[loop[i]], &b = body.Corners()[loop[(i + 1) % loop.size()]];
    Cut(outline, Cross(b - a, plane.normal), a);
  }

  ShapeTouch::Point points[Outline::Most];
  int count = 0;
  for (int i = 0; i < outline.count; ++i) {
    const Vector3& point = outline.points[i];
    const float gap = plane.Height(point);
    if (gap <= reach) points[count++] = {bodyIsSecond ? point - plane.normal * gap : point, gap};
  }
  ShapeTouch touch{bodyIsSecond ? plane.normal : -plane.normal};
  KeepFour(points, count, touch);
  return touch;
}

ShapeTouch TouchOfBodies(const ConvexShape& a, const ConvexShape& b, float reach) {
  const Separation faceA = WidestFace(a, b, Vector3::Zero, reach);
  if (faceA.width > reach) return {};
  const Separation faceB = WidestFace(b, a, Vector3::Zero, reach);
  if (faceB.width > reach) return {};
  // Faces are preferred, and among them the first one found: a body at rest must not be held now by one, now by
  // another.
  constexpr float Preference = 0.002f;
  const bool second = faceB.width > faceA.width - Preference;
  if (second ? !SettlesIt(faceB, b, a, Vector3::Zero) : !SettlesIt(faceA, a, b, Vector3::Zero)) {
    const Separation edges = WidestEdges(a, b, Vector3::Zero, std::max(faceA.width, faceB.width) + Preference);
    if (edges.edgeA >= 0) return edges.width > reach ? ShapeTouch() : TouchOfEdges(a, b, edges);
  }
  return second ? TouchOfFace(b, faceB.face, a, reach, true) : TouchOfFace(a, faceA.face, b, reach, false);
}

// Whether the first one stays in front of one face of the second all the way, as a car does above its ground.
bool Passes(const ConvexShape& a, const Vector3& shiftOfA, const Vector3& motion, const ConvexShape& b, float depth) {
  return std::any_of(b.Planes().begin(), b.Planes().end(), [&](const ConvexShape::Plane& plane) {
    const float descent = std::min(Dot(motion, plane.normal), 0.0f);
    const float least = plane.offset - depth + a.Radius() - Dot(shiftOfA, plane.normal) - descent;
    return Lowest(a.Corners(), plane.normal, least) > least;
  });
}

// ---- Spheres

Gap GapOfSphere(const ConvexShape& sphere, const Vector3& shift, const ConvexShape& b) {
  const ConvexShape::Surface surface = b.NearestSurface(sphere.Centre() + shift);
  return {surface.normal, surface.height - sphere.Radius()};
}

}  // namespace

Gap FindGap(const ConvexShape& a, const ConvexShape& b, const Vector3& shiftOfA) {
  if (a.IsSphere()) return GapOfSphere(a, shiftOfA, b);
  if (b.IsSphere()) {
    const Gap gap = GapOfSphere(b, -shiftOfA, a);
    return {-gap.normal, gap.width};
  }
  const Separation faceA = WidestFace(a, b, -shiftOfA), faceB = WidestFace(b, a, shiftOfA);
  const bool first = faceA.width > faceB.width;
  if (first ? !SettlesIt(faceA, a, b, -shiftOfA) : !SettlesIt(faceB, b, a, shiftOfA)) {
    const Separation edges = WidestEdges(a, b, shiftOfA, std::max(faceA.width, faceB.width));
    if (edges.edgeA >= 0) return {edges.normal, edges.width};
  }
  return first ? Gap{-faceA.normal, faceA.width} : Gap{faceB.normal, faceB.width};
}

bool Overlap(const ConvexShape& a, const ConvexShape& b) {
  if (a.IsSphere() || b.IsSphere()) return FindGap(a, b).width <= 0;
  if (WidestFace(a, b, Vector3::Zero, 0).width > 0 || WidestFace(b, a, Vector3::Zero, 0).width > 0) return false;
  auto hasCornerOf = [](const ConvexShape& one, const ConvexShape& other) {
    return std::any_of(other.Corners().begin(), other.Corners().end(),
                       [&](auto& corner) { return one.Contains(corner); });
  };
  return a.Contains(b.Centre()) || hasCornerOf(a, b) || hasCornerOf(b, a) ||
         WidestEdges(a, b, Vector3::Zero, 0).edgeA < 0;
}

ShapeTouch FindTouch(const ConvexShape& a, const ConvexShape& b, float reach) {
  if (!a.IsSphere() && !b.IsSphere()) return TouchOfBodies(a, b, reach);
  const Gap gap = FindGap(a, b);
  if (gap.width > reach) return {};
  ShapeTouch touch{gap.normal};
  const Vector3 position =
      a.IsSphere() ? a.Centre() - gap.normal * (a.Radius() + gap.width) : b.Centre() + gap.normal * b.Radius();
  touch.points[touch.count++] = {position, gap.width};
  return touch;
}

bool IsLowEdge(const ConvexShape& ball, const Vector3& shift, const ConvexShape& solid, ShapeTouch& touch) {
  constexpr float Low = 0.7f;    // of the radius
  constexpr float Level = 0.7f;  // the least height of the surface's direction
  if (!ball.IsSphere() || solid.IsSphere()) return false;
  const ConvexShape::Plane* top = &solid.Planes()[0];
  for (const ConvexShape::Plane& plane : solid.Planes()) {
    if (plane.normal.y > top->normal.y) top = &plane;
  }
  const Vector3 centre = ball.Centre() + shift;
  const float height = top->Height(centre);
  if (top->normal.y < Level || height >= ball.Radius() || height < ball.Radius() * (1 - Low)) return false;
  if (Dot(touch.normal, top->normal) > 0.999f) return false;
  const Vector3 edge = solid.ClosestPoint(centre);
  const float radius = ball.Radius(), aside = LengthSquared(centre - edge) - height * height;
  touch = {top->normal, {{edge, height - std::sqrt(std::max(radius * radius - aside, 0.0f))}}, 1};
  return true;
}

Arrival Sweep(const ConvexShape& a, const Vector3& shiftOfA, const Vector3& motion, const ConvexShape& b, float depth) {
  if (Passes(a, shiftOfA, motion, b, depth) || Passes(b, -shiftOfA, -motion, a, depth)) return {1};
  // The gap along one direction closes at a steady speed; when it is closed, another may still be open.
  constexpr float Closed = 1e-4f, Standstill = 1e-3f;
  Arrival arrival{0};
  for (int i = 0; i < 32; ++i) {
    const Gap gap = FindGap(a, b, shiftOfA + motion * arrival.part);
    const float speed = -Dot(gap.normal, motion);
    if (speed <= Standstill) return {1};
    arrival.normal = gap.normal;
    if (gap.width + depth <= Closed) return arrival;
    arrival.part += (gap.width + depth) / speed;
    if (arrival.part >= 1) return {1};
  }
  return arrival;
}
