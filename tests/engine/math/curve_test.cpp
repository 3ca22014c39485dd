#include "engine/math/curve.h"

TEST(Curve, PassesThroughItsKeysAndHoldsItsEndValues) {
  Curve curve({{3, 8, 0, 0}, {1, 2, 9, 4}});  // given out of order
  EXPECT_EQ(curve.LastTime(), 3);
  EXPECT_EQ(curve.KeyCount(), 2);
  const Vector2 points[] = {{-1.8e19f, 2}, {0.999f, 2}, {1, 2},       {2, 6},
                            {3, 8},        {3.001f, 8}, {1.8e19f, 8}, {INFINITY, 8}};
  for (const Vector2& point : points) EXPECT_FLOAT_EQ(curve.Evaluate(point.x), point.y) << "at " << point.x;
}

TEST(Curve, ReadyMadeShapes) {
  EXPECT_EQ(Curve().Evaluate(5), 0) << "no keys";
  EXPECT_EQ(Curve().LastTime(), 0);
  EXPECT_FLOAT_EQ(Curve::Linear().Evaluate(0.3f), 0.3f);
  EXPECT_FLOAT_EQ(Curve::EaseInOut().Evaluate(0.25f), 0.15625f);
  EXPECT_EQ(Curve::EaseInOut().Evaluate(1), 1);
}

TEST(Curve, SmoothNeverOvershoots) {
  Curve curve = Curve::Smooth({{0, 0}, {1, 0}, {1.1f, 5}, {3, 6}, {3, -1}, {4, -1}});
  for (float time = 0; time < 1; time += 0.01f) EXPECT_EQ(curve.Evaluate(time), 0) << "level at " << time;
  for (float time = 1, last = 0; time < 3; time += 0.01f) {
    EXPECT_GE(curve.Evaluate(time), last) << "rises at " << time;
    last = curve.Evaluate(time);
  }
  EXPECT_LE(curve.Evaluate(2.999f), 6);
  EXPECT_EQ(curve.Evaluate(3), -1) << "two keys of one time are a jump";
  EXPECT_FLOAT_EQ(Curve::Smooth({{0, 0}, {2, 4}}).Evaluate(0.5f), 1) << "two points are a straight line";
  EXPECT_EQ(Curve::Smooth({{2, 7}}).Evaluate(0), 7);
}
