#include "engine/physics/touch.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <limits>
#include <span>

#include "engine/physics/bounds_tree.h"

namespace {

constexpr float Infinity = std::numeric_limits<float>::infinity();

// ---- Bodies with flat faces: when they are apart, some face or some pair of edges shows it.

struct Separation {
  float width = -Infinity;
  int face = -1;               // of the body that it belongs to,
  int edgeA = -1, edgeB = -1;  // or the two edges
  Vector3 normal;              // away from that body; of edges, from b to a
};

Separation GapAtFace(const ConvexShape& body, int face, const ConvexShape& other, const Vector3& shiftOfOther) {
  const ConvexShape::Plane plane = body.Face(face);
  return {other.LowestCorner(plane.normal) + Dot(shiftOfOther, plane.normal) - plane.offset, face, -1, -1,
          plane.normal};
}

// At the face below the middle of the other one, which mostly shows that they are apart if any does.
Separation GapBelow(const ConvexShape& other, const ConvexShape& body, const Vector3& shiftOfOther = Vector3::Zero) {
  return GapAtFace(body, body.FaceBelow(other.Centre() + shiftOfOther), other, shiftOfOther);
}

// Of equals the first. Gives up where the gap is so wide, since the two cannot touch then.
Separation WidestFace(const ConvexShape& body, const ConvexShape& other, const Vector3& shiftOfOther, Separation widest,
                      float enough = Infinity) {
  const Vector3 middle = other.Centre() + shiftOfOther;
  for (int begin = 0; begin < body.FaceCount() && widest.width <= enough; begin += 4) {
    // Its lowest corner lies deeper than this: most faces are ruled out without a look at all corners.
    const Four most = body.HeightsAboveFour(begin, middle) - other.InnerRadius();
    for (unsigned bits = Bits(most >= widest.width); bits != 0; bits &= bits - 1) {
      const int face = begin + std::countr_zero(bits);
      if (face == widest.face || face >= body.FaceCount()) continue;
      const Separation next = GapAtFace(body, face, other, shiftOfOther);
      if (next.width > widest.width || (next.width == widest.width && face < widest.face)) widest = next;
    }
  }
  return widest;
}

struct Outline {
  static constexpr int Most = 72;  // the sides of a round solid, and what cutting adds
  Vector3 points[Most];
  int count = 0;
  void Add(const Vector3& point) {
    if (count < Most) points[count++] = point;
  }
};

// What of the outline lies behind the plane through a point. Answers whether that is less than all of it.
bool Cut(const Outline& outline, const Vector3& normal, const Vector3& onPlane, Outline& rest) {
  float heights[Outline::Most];
  float highest = 0;
  for (int i = 0; i < outline.count; ++i) {
    heights[i] = Dot(normal, outline.points[i] - onPlane);
    highest = std::max(highest, heights[i]);
  }
  if (highest <= 0) return false;
  rest.count = 0;
  for (int i = 0; i < outline.count; ++i) {
    const int next = i + 1 < outline.count ? i + 1 : 0;
    const Vector3 &from = outline.points[i], &to = outline.points[next];
    if (heights[i] <= 0) rest.Add(from);
    if ((heights[i] < 0 && heights[next] > 0) || (heights[i] > 0 && heights[next] < 0)) {
      rest.Add(from + (to - from) * (heights[i] / (heights[i] - heights[next])));
    }
  }
  return true;
}

// The part of the other body's face that lies above a face or below it.
class PartAbove {
 public:
  PartAbove(const ConvexShape& body, int face, const ConvexShape& other, const Vector3& shiftOfOther) {
    const Vector3 normal = body.Face(face).normal;
    for (int corner : other.GetForm().faces[other.FaceTowards(-normal)]) {
      _outlines[0].Add(other.Corner(corner) + shiftOfOther);
    }
    const auto& loop = body.GetForm().faces[face];
    Vector3 a = body.Corner(loop[0]);
    for (size_t i = 0; i < loop.size() && _outlines[_present].count > 0; ++i) {
      const Vector3 b = body.Corner(loop[i + 1 < loop.size() ? i + 1 : 0]);
      if (Cut(_outlines[_present], Cross(b - a, normal), a, _outlines[1 - _present])) _present = 1 - _present;
      a = b;
    }
  }
  std::span<const Vector3> Points() const {
    return {_outlines[_present].points, static_cast<size_t>(_outlines[_present].count)};
  }

 private:
  Outline _outlines[2];
  int _present = 0;
};

// Whether no tilted direction can show a gap that is wider than `enough`: some point of the other body is as deep in
// this one, or as near to it. It mostly is, and that spares the search among pairs of edges, which is long for round
// bodies.
bool SettlesIt(const ConvexShape& body, int face, std::span<const Vector3> above, float enough) {
  constexpr float Rounding = 1e-4f;
  const ConvexShape::Plane plane = body.Face(face);
  Vector3 sum;
  int count = 0;
  for (const Vector3& point : above) {
    if (plane.Height(point) <= enough) sum += point, ++count;
  }
  if (count == 0) return false;
  const Vector3 middle = sum / static_cast<float>(count);
  const Vector3 nearest = middle - plane.normal * std::max(plane.Height(middle), 0.0f);
  return body.HighestAbove(nearest) <= (enough < 0 ? enough : Rounding);
}

struct Side {
  Vector3 start, way;      // the edge
  Vector3 along, against;  // the directions of the faces beside it
  int edge;
};

// On which sides of a box points lie outside of it, a bit for each. What has its ends on the same side does not meet
// it.
FourAnswers Beside(const Vector3& min, const Vector3& max, const FourVectors& points) {
  return ((points.x > max.x) & 1) | ((points.x < min.x) & 2) | ((points.y > max.y) & 4) | ((points.y < min.y) & 8) |
         ((points.z > max.z) & 16) | ((points.z < min.z) & 32);
}

// The edges at which the body can be nearest to the other one: they come as near to it as is asked, and a face beside
// them looks at its middle. The latter does not hold when the two lie deep in each other.
std::vector<Side> SidesTowards(const ConvexShape& body, const ConvexShape& other, const Vector3& shiftOfOther,
                               float gap, float reach) {
  const Vector3 middle = other.Centre() + shiftOfOther;
  const float deepest = gap < -other.InnerRadius() ? -Infinity : 0;
  Box near = Stretched(other.Bounds(), Vector3::Zero, reach);
  near.centre += shiftOfOther;
  std::vector<int> beside(body.CornerCount() + 3), looks(body.FaceCount() + 3);  // the last four may be fewer
  for (int i = 0; i < body.CornerCount(); i += 4) {
    const FourAnswers four = Beside(near.Min(), near.Max(), body.FourCorners(i));
    std::memcpy(&beside[i], &four, sizeof four);
  }
  for (int i = 0; i < body.FaceCount(); i += 4) {
    const FourAnswers four = body.HeightsAboveFour(i, middle) > deepest;
    std::memcpy(&looks[i], &four, sizeof four);
  }

  std::vector<Side> sides;
  sides.reserve(8);
  const auto& edges = body.GetForm().edges;
  for (int i = 0; i < static_cast<int>(edges.size()); ++i) {
    const auto& [from, to, along, against] = edges[i];
    const bool comesNear = (beside[from] & beside[to]) == 0, looksThere = (looks[along] | looks[against]) != 0;
    if (!(comesNear & looksThere)) continue;
    const Vector3 start = body.Corner(from);
    sides.push_back({start, body.Corner(to) - start, body.Face(along).normal, body.Face(against).normal, i});
  }
  return sides;
}

// Only what is wider than the faces' gap. That can lie only between two edges that touch if the bodies are pushed
// together: the normals of the faces beside them, as points on a sphere, are the ends of two arcs that cross. Bodies
// that are farther apart than `reach` may be taken for touching ones.
Separation WidestEdges(const ConvexShape& a, const ConvexShape& b, const Vector3& shiftOfA, float ofFaces,
                       float reach = Infinity) {
  Separation widest{ofFaces};
  const float way = std::max(reach, -ofFaces) + 1e-3f;
  const std::vector<Side> sidesA = SidesTowards(a, b, -shiftOfA, ofFaces, way);
  if (sidesA.empty()) return widest;
  const std::vector<Side> sidesB = SidesTowards(b, a, shiftOfA, ofFaces, way);
  for (const Side& sideA : sidesA) {
    for (const Side& sideB : sidesB) {
      const float slope = Dot(sideB.along, sideA.way);
      if (slope * Dot(sideB.against, sideA.way) >= 0) continue;
      const float slopeOfA = Dot(sideA.against, sideB.way);
      if (slope * slopeOfA >= 0 || Dot(sideA.along, sideB.way) * slopeOfA >= 0) continue;
      Vector3 normal = Cross(sideA.way, sideB.way);
      if (LengthSquared(normal) < 1e-4f * LengthSquared(sideA.way) * LengthSquared(sideB.way)) continue;  // faces tell
      normal /= Dot(normal, sideA.start - a.Centre()) > 0 ? -Length(normal) : Length(normal);
      const float width = Dot(normal, sideA.start + shiftOfA - sideB.start);
      if (width > widest.width) widest = {width, -1, sideA.edge, sideB.edge, normal};
    }
  }
  return widest;
}

// ---- Points of contact

ShapeTouch TouchOfEdges(const ConvexShape& a, const ConvexShape& b, const Separation& edges) {
  const ConvexShape::Edge &edgeA = a.GetForm().edges[edges.edgeA], &edgeB = b.GetForm().edges[edges.edgeB];
  const Vector3 a0 = a.Corner(edgeA.from), a1 = a.Corner(edgeA.to);
  const Vector3 b0 = b.Corner(edgeB.from), b1 = b.Corner(edgeB.to);
  // Where the second edge passes the plane through the first one and the normal.
  const Vector3 plane = Cross(a1 - a0, edges.normal);
  const float speed = Dot(b1 - b0, plane);
  const float part = speed == 0 ? 0.5f : Clamp01(Dot(a0 - b0, plane) / speed);
  ShapeTouch touch{edges.normal};
  touch.points[touch.count++] = {Lerp(b0, b1, part), edges.width};
  return touch;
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

ShapeTouch TouchOfFace(const ConvexShape::Plane& plane, std::span<const Vector3> above, float reach,
                       bool bodyIsSecond) {
  ShapeTouch::Point points[Outline::Most];
  int count = 0;
  for (const Vector3& point : above) {
    const float gap = plane.Height(point);
    if (gap <= reach) points[count++] = {bodyIsSecond ? point - plane.normal * gap : point, gap};
  }
  ShapeTouch touch{bodyIsSecond ? plane.normal : -plane.normal};
  KeepFour(points, count, touch);
  return touch;
}

ShapeTouch TouchOfBodies(const ConvexShape& a, const ConvexShape& b, float reach) {
  const Separation belowA = GapBelow(a, b);
  if (belowA.width > reach) return {};
  const Separation belowB = GapBelow(b, a);
  if (belowB.width > reach) return {};
  const Separation faceB = WidestFace(b, a, Vector3::Zero, belowA, reach);
  if (faceB.width > reach) return {};
  const Separation faceA = WidestFace(a, b, Vector3::Zero, belowB, reach);
  if (faceA.width > reach) return {};
  // Faces are preferred, and among them the first one found: a body at rest must not be held now by one, now by
  // another.
  constexpr float Preference = 0.002f;
  const bool second = faceB.width > faceA.width - Preference;
  const ConvexShape &body = second ? b : a, &other = second ? a : b;
  const int face = second ? faceB.face : faceA.face;
  const PartAbove above(body, face, other, Vector3::Zero);
  const float enough = std::max(faceA.width, faceB.width) + Preference;
  if (!SettlesIt(body, face, above.Points(), enough)) {
    const Separation edges = WidestEdges(a, b, Vector3::Zero, enough, reach);
    if (edges.edgeA >= 0) return edges.width > reach ? ShapeTouch() : TouchOfEdges(a, b, edges);
  }
  return TouchOfFace(body.Face(face), above.Points(), reach, second);
}

// Whether the first one stays in front of one face of the second all the way, as a car does above its ground. That is
// mostly the face below its middle.
bool Passes(const ConvexShape& a, const Vector3& shiftOfA, const Vector3& motion, const ConvexShape& b, float depth) {
  if (b.IsSphere()) return false;
  auto passes = [&](int face) {
    const ConvexShape::Plane plane = b.Face(face);
    const float descent = std::min(Dot(motion, plane.normal), 0.0f);
    return a.LowestCorner(plane.normal) > plane.offset - depth + a.Radius() - Dot(shiftOfA, plane.normal) - descent;
  };
  if (passes(b.FaceBelow(a.Centre() + shiftOfA))) return true;
  for (int i = 0; i < b.FaceCount(); ++i) {
    if (passes(i)) return true;
  }
  return false;
}

// ---- Spheres

Gap GapOfSphere(const ConvexShape& sphere, const Vector3& shift, const ConvexShape& b, float reach = Infinity) {
  const ConvexShape::Surface surface = b.NearestSurface(sphere.Centre() + shift, sphere.Radius() + reach);
  return {surface.normal, surface.height - sphere.Radius()};
}

Gap GapWithSphere(const ConvexShape& a, const ConvexShape& b, const Vector3& shiftOfA, float reach = Infinity) {
  if (a.IsSphere()) return GapOfSphere(a, shiftOfA, b, reach);
  const Gap gap = GapOfSphere(b, -shiftOfA, a, reach);
  return {-gap.normal, gap.width};
}

}  // namespace

Gap FindGap(const ConvexShape& a, const ConvexShape& b, const Vector3& shiftOfA, float enough) {
  if (a.IsSphere() || b.IsSphere()) return GapWithSphere(a, b, shiftOfA);
  const Separation faceA = WidestFace(a, b, -shiftOfA, GapBelow(b, a, -shiftOfA));
  const Separation faceB = WidestFace(b, a, shiftOfA, GapBelow(a, b, shiftOfA));
  const bool first = faceA.width > faceB.width;
  const Gap gap = first ? Gap{-faceA.normal, faceA.width} : Gap{faceB.normal, faceB.width};
  if (gap.width > enough) return gap;
  constexpr float Equal = 1e-3f;  // a direction that shows no more is as good
  const PartAbove above = first ? PartAbove(a, faceA.face, b, -shiftOfA) : PartAbove(b, faceB.face, a, shiftOfA);
  if (SettlesIt(first ? a : b, first ? faceA.face : faceB.face, above.Points(), gap.width + Equal)) return gap;
  const Separation edges = WidestEdges(a, b, shiftOfA, gap.width);
  return edges.edgeA >= 0 ? Gap{edges.normal, edges.width} : gap;
}

bool Overlap(const ConvexShape& a, const ConvexShape& b) {
  if (a.IsSphere() || b.IsSphere()) return GapWithSphere(a, b, Vector3::Zero, 0).width <= 0;
  const Separation belowA = GapBelow(a, b), belowB = GapBelow(b, a);
  if (belowA.width > 0 || belowB.width > 0) return false;
  if (WidestFace(a, b, Vector3::Zero, belowB, 0).width > 0) return false;
  if (WidestFace(b, a, Vector3::Zero, belowA, 0).width > 0) return false;
  auto hasCornerOf = [](const ConvexShape& one, const ConvexShape& other) {
    for (int i = 0; i < other.CornerCount(); ++i) {
      if (one.Contains(other.Corner(i))) return true;
    }
    return false;
  };
  return a.Contains(b.Centre()) || hasCornerOf(a, b) || hasCornerOf(b, a) ||
         WidestEdges(a, b, Vector3::Zero, 0).edgeA < 0;
}

ShapeTouch FindTouch(const ConvexShape& a, const ConvexShape& b, float reach) {
  if (!a.IsSphere() && !b.IsSphere()) return TouchOfBodies(a, b, reach);
  const Gap gap = GapWithSphere(a, b, Vector3::Zero, reach);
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
  if (!ball.IsSphere() || solid.IsSphere() || touch.normal.y > 0.999f) return false;
  const ConvexShape::Plane top = solid.Face(solid.FaceTowards(Vector3::Up));
  const Vector3 centre = ball.Centre() + shift;
  const float height = top.Height(centre);
  if (top.normal.y < Level || height >= ball.Radius() || height < ball.Radius() * (1 - Low)) return false;
  if (Dot(touch.normal, top.normal) > 0.999f) return false;
  const Vector3 edge = solid.ClosestPoint(centre);
  const float radius = ball.Radius(), aside = LengthSquared(centre - edge) - height * height;
  touch = {top.normal, {{edge, height - std::sqrt(std::max(radius * radius - aside, 0.0f))}}, 1};
  return true;
}

Arrival Sweep(const ConvexShape& a, const Vector3& shiftOfA, const Vector3& motion, const ConvexShape& b, float depth) {
  if (Passes(a, shiftOfA, motion, b, depth) || Passes(b, -shiftOfA, -motion, a, depth)) return {1};
  // The gap along one direction closes at a steady speed; when it is closed, another may still be open.
  constexpr float Closed = 1e-4f, Standstill = 1e-3f;
  Arrival arrival{0};
  for (int i = 0; i < 32; ++i) {
    const Gap gap = FindGap(a, b, shiftOfA + motion * arrival.part, Closed - depth);
    const float speed = -Dot(gap.normal, motion);
    if (speed <= Standstill) return {1};
    arrival.normal = gap.normal;
    if (gap.width + depth <= Closed) return arrival;
    arrival.part += (gap.width + depth) / speed;
    if (arrival.part >= 1) return {1};
  }
  return arrival;
}
