#include "engine/time/random.h"

#include <set>

// These numbers must never change, as peers with other machines and versions must get the same.
TEST(Random, DrawsTheSameNumbersEverywhere) {
  Random random(42);
  EXPECT_EQ(random.Range(-2.0f, 3.0f), 2.54185224f);
  EXPECT_EQ(random.Range(-1000000, 1000000), -338776);
  EXPECT_EQ(random.Value(), 0.950935483f);
  EXPECT_EQ(random.InUnitSphere(), (Vector3{-0.0199731588f, -0.80106318f, -0.534370303f}));
  EXPECT_EQ(random.OnUnitSphere(), (Vector3{-0.462911189f, 0.211405188f, 0.860825837f}));
  EXPECT_EQ(random.InUnitDisc(), (Vector2{-0.67854619f, -0.0965995789f}));
  std::vector<int> list{1, 2, 3, 4, 5, 6};
  random.Shuffle(list);
  EXPECT_EQ(list, (std::vector<int>{3, 1, 4, 2, 5, 6}));
}

TEST(Random, StaysWithinItsRanges) {
  Random random;
  std::set<int> drawn;
  Vector3 sum;
  double normals = 0, squares = 0;
  for (int i = 0; i < 10000; ++i) {
    drawn.insert(random.Range(-2, 3));
    const float value = random.Range(0.1f, 0.3f);
    ASSERT_TRUE(value >= 0.1f && value <= 0.3f) << value;
    ASSERT_LE(Length(random.InUnitSphere()), 1.000001f);
    ASSERT_LE(Length(random.InUnitDisc()), 1.000001f);
    const Vector3 direction = random.OnUnitSphere();
    ASSERT_NEAR(Length(direction), 1, 1e-6f);
    sum += direction;
    const double normal = random.Normal(10, 2) - 10;
    normals += normal;
    squares += normal * normal;
  }
  EXPECT_EQ(drawn, (std::set<int>{-2, -1, 0, 1, 2}));
  EXPECT_LT(Length(sum), 300);  // no direction is preferred
  EXPECT_NEAR(normals / 10000, 0, 0.1);
  EXPECT_NEAR(squares / 10000, 4, 0.2);
  EXPECT_EQ(random.Range(5, 5), 5);
  EXPECT_EQ(random.Range(5, -5), 5);
  EXPECT_EQ(random.Range(2.5f, 2.5f), 2.5f);
}

TEST(Random, ContinuesFromASavedState) {
  Random random(7);
  random.Value();
  const Random::State state = random.Save();
  const float next = random.Value();
  random.Seed(-1);
  random.Restore(state);
  EXPECT_EQ(random.Value(), next);
}
