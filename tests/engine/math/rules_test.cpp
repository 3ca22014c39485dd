#include "engine/math/box.h"
#include "engine/math/quaternion.h"
#include "engine/math/scalar.h"
#include "engine/math/vector.h"

namespace {

// A number, vector or rotation, so that all of them fit one table.
struct Value : Vector4 {
  Value(double v) : Vector4{static_cast<float>(v)} {}
  Value(const Vector3& v) : Vector4{v.x, v.y, v.z} {}
  Value(const Quaternion& q) : Vector4{q.x, q.y, q.z, q.w} {}
};

struct Case {
  const char* rule;
  Value result, expected;
};

void Check(const std::vector<Case>& cases) {
  for (const auto& [rule, result, expected] : cases)
    EXPECT_LT(Distance<Vector4>(result, expected), 1e-5f)
        << rule << ": " << result.x << ' ' << result.y << ' ' << result.z << ' ' << result.w;  // also fails for NaN
}

const Vector3 Zero = Vector3::Zero, Up = Vector3::Up, Forward = Vector3::Forward, Right = Vector3::Right;
const Quaternion Identity = Quaternion::Identity;

Quaternion Yaw(float degrees) { return Quaternion::AngleAxis(degrees, Up); }

}  // namespace

TEST(Rules, Numbers) {
  Check({{"lerp stops at the ends", Lerp(2, 4, 7), 4},
         {"lerp of nonsense", Lerp(2, 4, NAN), 2},
         {"lerp unclamped goes on", LerpUnclamped(2, 4, 1.5f), 5},
         {"inverse lerp without a range", InverseLerp(3, 3, 3), 0},
         {"smooth step beyond the range", SmoothStep(0, 10, 2), 10},
         {"move towards stops there", MoveTowards(1, -1, 5), -1},
         {"repeat of a negative", Repeat(-1, 3), 2},
         {"repeat of a whole negative length", Repeat(-3, 3), 0},
         {"repeat of almost nothing below 0 stays below the length", Repeat(-1e-12, 3), 0},
         {"repeat without a length", Repeat(5, 0), 0},
         {"ping-pong of a negative", PingPong(-1, 3), 1},
         {"ping-pong on its way back", PingPong(4, 3), 2},
         {"ping-pong at its turn", PingPong(3, 3), 3},
         {"turn across north", DeltaAngle(350, 10), 20},
         {"turn across north and back", DeltaAngle(10, -10), -20},
         {"round half to even, down", RoundToInt(2.5), 2},
         {"round half to even, up", RoundToInt(-3.5), -4},
         {"round what no int holds", RoundToInt(1.8e19) / 2147483647.0, 1},
         {"round nonsense", RoundToInt(NAN), 0}});
}

TEST(Rules, Vectors) {
  Vector3 opposite = Slerp(Forward, -Forward, 0.5f), velocity;
  Check({{"normalise zero", Normalised(Zero), Zero},
         {"angle with a standing car", Angle(Zero, Forward), 0},
         {"angle with a standing car seen from behind", Angle(-Zero, {-1, -1, -1}), 0},
         {"angle of opposites", Angle(Forward, Forward * -3), 180},
         {"angle of parallels", Angle(Vector3{1, 2, 3}, {2, 4, 6}), 0},
         {"a small angle", Angle(Forward, {0.001f, 0, 1}), 0.0572957},
         {"clamp length leaves the short", ClampLength(Up, 2), Up},
         {"clamp length", ClampLength(Vector3{0, 3, 4}, 1), Vector3{0, 0.6f, 0.8f}},
         {"clamp length of zero to zero", ClampLength(Zero, 0), Zero},
         {"slerp turns and grows", Slerp(Forward, Right * 3, 0.5f), Vector3{1.4142136f, 0, 1.4142136f}},
         {"slerp from zero is a lerp", Slerp(Zero, Right * 3, 0.5f), Right * 1.5f},
         {"slerp of opposites keeps its length", Length(opposite), 1},
         {"slerp of opposites turns", Dot(opposite, Forward), 0},
         {"slerp beyond the range", Slerp(Forward, Right, 2), Right},
         {"slerp unclamped beyond the range", SlerpUnclamped(Forward, Right, 2), -Forward},
         {"rotate towards turns so far", Angle(Forward, RotateTowards(Forward, Right, 30)), 30},
         {"rotate towards keeps the length", RotateTowards(Forward * 2, Right, 500), Right * 2},
         {"rotate towards zero", RotateTowards(Forward, Zero, 30), Forward},
         {"move towards where one is", MoveTowards(Up, Up, 0), Up},
         {"project on a plane", ProjectOnPlane({1, 2, 3}, Up * 5), Vector3{1, 0, 3}},
         {"project on no plane", ProjectOnPlane({1, 2, 3}, Zero), Vector3{1, 2, 3}},
         {"damped without time", SmoothDamp(Up, Right, velocity, 0.5f, 0), Up},
         {"damped over a very long frame", SmoothDamp(Up, Right, velocity, 0.5f, 1000), Right}});
  EXPECT_NE((Vector3{1, 2, 3}), (Vector3{1, 2, 3.0000002f})) << "equality is exact";
}

TEST(Rules, Rotations) {
  Quaternion minusYaw{0, -Yaw(20).y, 0, -Yaw(20).w};  // the same rotation as Yaw(20), with the opposite sign
  Check({{"yaw turns forward to the right", Yaw(90) * Forward, Right},
         {"a product turns by its right side first", Yaw(90) * Quaternion::AngleAxis(90, Right) * Forward, -Up},
         {"no axis", Quaternion::AngleAxis(90, Zero), Identity},
         {"angle and axis the shortest way", ToAngleAxis(Yaw(270)).axis * ToAngleAxis(Yaw(270)).degrees, Up * -90},
         {"angle and axis of nothing", ToAngleAxis(Identity).degrees, 0},
         {"angle the shortest way", Angle(Yaw(10), minusYaw), 10},
         {"slerp the shortest way", Slerp(Yaw(10), minusYaw, 0.5f), Yaw(15)},
         {"slerp beyond the range", Slerp(Yaw(10), Yaw(20), 3), Yaw(20)},
         {"slerp unclamped beyond the range", SlerpUnclamped(Yaw(10), Yaw(20), 3), Yaw(40)},
         {"rotate towards turns so far", RotateTowards(Yaw(10), Yaw(90), 30), Yaw(40)},
         {"rotate towards never passes", RotateTowards(Yaw(10), Yaw(20), 30), Yaw(20)},
         {"look to nowhere", Quaternion::LookRotation(Zero), Identity},
         {"look up", Quaternion::LookRotation(Up) * Forward, Up},
         {"look down", Quaternion::LookRotation(-Up) * Forward, -Up},
         {"look without an up", Quaternion::LookRotation(Right, Zero) * Forward, Right},
         {"look back", Quaternion::LookRotation(-Forward) * Up, Up},
         {"look right, up at a slant", Quaternion::LookRotation(Right * 2, {1, 0, 1}) * Up, Forward},
         {"turn between opposites", Quaternion::FromToRotation(Up, -Up) * Up, -Up},
         {"turn between near opposites", Quaternion::FromToRotation(Up, {1e-3f, -1, 0}) * Up, Vector3{1e-3f, -1, 0}},
         {"turn from zero", Quaternion::FromToRotation(Zero, Up), Identity},
         {"inverse", Inverse(Yaw(30)) * Yaw(30), Identity}});
}

// All octants of forward and up, to cover all four formulas for converting a rotation matrix.
TEST(Rules, LookRotationKeepsForwardAndLevel) {
  for (float yaw = 0; yaw < 360; yaw += 45)
    for (float pitch : {-80, -30, 0, 30, 80})
      for (float roll : {0, 90, 180, 270}) {
        Quaternion q = Quaternion::FromEuler({pitch, yaw, roll});
        EXPECT_LT(Angle(q, Quaternion::LookRotation(q * Forward, q * Up)), 0.01f) << pitch << ' ' << yaw << ' ' << roll;
      }
}

TEST(Rules, EulerAnglesSurviveARoundTrip) {
  const Vector3 readBackAsWritten[] = {{0, 0, 0},    {10, 350, 20}, {280, 179, 181},
                                       {89, 1, 359}, {0, 180, 0},   {45, 0, 0}};
  for (const Vector3& euler : readBackAsWritten)
    EXPECT_LT(Distance(ToEuler(Quaternion::FromEuler(euler)), euler), 0.01f) << euler.x << ' ' << euler.y;

  const Vector3 awkward[] = {{90, 30, 40},      {-90, 30, 40}, {89.999f, 200, 5},
                             {-89.99f, 0, 300}, {180, 0, 0},   {135, 720, -50}};
  for (const Vector3& euler : awkward) {
    Quaternion q = Yaw(euler.y) * Quaternion::AngleAxis(euler.x, Right) * Quaternion::AngleAxis(euler.z, Forward);
    EXPECT_LT(Angle(q, Quaternion::FromEuler(euler)), 0.01f) << "about z, then x, then y: " << euler.x;
    Vector3 back = ToEuler(q);
    EXPECT_LT(Angle(q, Quaternion::FromEuler(back)), 0.01f) << euler.x << ' ' << euler.y << ' ' << euler.z;
    for (float angle : {back.x, back.y, back.z}) EXPECT_TRUE(angle >= 0 && angle < 360) << angle;
  }
}

TEST(Rules, Boxes) {
  Box box{{1, 0, 0}, {1, 1, 1}};
  EXPECT_TRUE(box.Contains({2, 1, -1})) << "its corner";
  EXPECT_FALSE(box.Contains({2.001f, 0, 0}));
  EXPECT_TRUE(box.Overlaps({{3, 2, 0}, {1, 1, 1}})) << "touching at an edge";
  EXPECT_FALSE(box.Overlaps({{3.001f, 0, 0}, {1, 1, 1}}));
  EXPECT_EQ(box.ClosestPoint({5, 0.5f, -9}), (Vector3{2, 0.5f, -1}));
  EXPECT_EQ(box.ClosestPoint({0.5f, 0, 0}), (Vector3{0.5f, 0, 0})) << "inside";

  box.Grow(Vector3{4, 0, 0});
  box.Grow(Box{{0, 5, 0}, {0, 1, 0}});
  EXPECT_EQ(box.Min(), (Vector3{0, -1, -1}));
  EXPECT_EQ(box.Max(), (Vector3{4, 6, 1}));

  Box uneven{{-1, 0.1f, 1000}, {}};
  uneven.Grow(Vector3{1e-10f, 0.7f, 0.3f});
  EXPECT_TRUE(uneven.Contains({1e-10f, 0.7f, 0.3f})) << "in spite of rounding";
}
