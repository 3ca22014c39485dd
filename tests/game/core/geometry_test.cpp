/*
 * Tests the geometry helpers: overlap, order and ray checks on turned boxes, and a grid that finds
 * elements by place. The box cases lie just inside and just outside the limits, so a small error
 * in an axis or a size turns a result round. The grid tests go through Near, which copies what was
 * found into a vector.
 */
#include "game/core/grid_area.h"
#include "game/core/obb.h"

namespace {

// The extend is half the size, so the box is 2 wide; turn is in degrees about the vertical axis.
OBB UnitBox(const Vector3& position, float turn = 0) {
  return {.position = position, .extend = {1, 1, 1}, .rotation = Quaternion::FromEuler({0, turn, 0})};
}

}  // namespace

TEST(OBB, OverlapsUntilAnAxisSeparates) {
  // Turned by 45 degrees, a box reaches 1.414 along x, so it meets the first up to 2.414: 2.3
  // overlaps, 2.5 does not. In the last case x and z both overlap at 2.2, and only the diagonal
  // separates: the centres are 3.11 apart, while corner and face reach 1.414 + 1.
  struct {
    OBB other;
    bool overlaps;
  } cases[] = {
      {UnitBox({0, 0, 0}), true},
      {UnitBox({2, 0, 0}), true},  // touching counts
      {UnitBox({2.001f, 0, 0}), false},
      {UnitBox({2.3f, 0, 0}, 45), true},  // a corner reaches further than a face
      {UnitBox({2.5f, 0, 0}, 45), false},
      {UnitBox({2.2f, 0, 2.2f}, 45), false},  // corner of the first against a face of the second
  };
  for (auto& [other, overlaps] : cases) {
    EXPECT_EQ(OBB::Intersect(UnitBox({0, 0, 0}), other), overlaps) << other.position.x << " " << other.position.z;
    EXPECT_EQ(OBB::Intersect(other, UnitBox({0, 0, 0})), overlaps) << other.position.x << " " << other.position.z;
  }
}

TEST(OBB, KnowsWhatLiesAheadOfAnother) {
  const OBB ahead = UnitBox({0, 0, 2.5f}), here = UnitBox({0, 0, 0}), beside = UnitBox({2.5f, 0, 0});
  EXPECT_TRUE(ahead.IsInFrontOf(here));
  EXPECT_FALSE(here.IsInFrontOf(ahead));
  EXPECT_FALSE(beside.IsInFrontOf(here));
}

TEST(OBB, MeetsARay) {
  const OBB box = UnitBox({0, 0, 5}, 45);
  EXPECT_TRUE(OBB::Intersect(box, {0, 0, 0}, Vector3::Forward));
  EXPECT_FALSE(OBB::Intersect(box, {0, 0, 0}, Vector3::Back));
  EXPECT_TRUE(OBB::Intersect(box, {0, 0, 5}, Vector3::Back));  // from inside, any direction
  // The turned box reaches to x = 1.414, so 1.3 hits and 1.5 misses; unturned it would end at 1
  // and both would miss.
  EXPECT_TRUE(OBB::Intersect(box, {1.3f, 0, 0}, Vector3::Forward));
  EXPECT_FALSE(OBB::Intersect(box, {1.5f, 0, 0}, Vector3::Forward));
}

class Grid : public testing::Test {
 protected:
  std::vector<int> Near(const Vector3& position) {
    int buffer[8];
    int count = grid.GetElementsNoAlloc(position, 1, buffer);
    return {buffer, buffer + count};
  }
  App app;
  GridArea<int> grid{20, {{0, 0, 0}, {100, 100, 100}}};
};

TEST_F(Grid, FindsEachElementOnce) {
  grid.InjectIntoGrid(7, {0, 0, 0}, 1, 1);  // on a corner of four cells
  grid.InjectIntoGrid(8, {-100, 0, -100}, 1, 2);
  grid.InjectIntoGrid(9, {1, 0, 1}, 1, 3);
  // Height does not count. Element 7 lies in several of the cells searched but is listed once.
  EXPECT_EQ(Near({0, 50, 0}), (std::vector{7, 9}));
  // The search goes by cells, not by exact distance: this point is about 5.1 away from element 8
  // and still finds it.
  EXPECT_EQ(Near({-95, 0, -99}), (std::vector{8}));
  EXPECT_EQ(Near({-89, 0, -89}), (std::vector<int>{}));
  EXPECT_EQ(Near({300, 0, 0}), (std::vector<int>{}));
  // Takes the id, the last argument of InjectIntoGrid, not the value: 1 removes the 7.
  grid.RemoveElement(1);
  EXPECT_EQ(Near({0, 0, 0}), (std::vector{9}));
}

TEST_F(Grid, RefusesUnknownAndDuplicateIds) {
  grid.InjectIntoGrid(7, {0, 0, 0}, 1, 1);
  grid.InjectIntoGrid(8, {0, 0, 0}, 1, 1);
  EXPECT_TRUE(app.log.Expect(Log::Level::Warning, "Adding duplicate element in grid cell"));
  grid.InjectIntoGrid(9, {150, 0, 0}, 1, 2);  // outside: not registered
  grid.RemoveElement(2);
  EXPECT_TRUE(app.log.Expect(Log::Level::Warning, "Trying to remove non-existant element in grid"));
  EXPECT_EQ(Near({0, 0, 0}), (std::vector{7}));
}

TEST_F(Grid, NeverWritesPastTheBuffer) {
  for (int i = 0; i < 50; ++i) grid.InjectIntoGrid(i, {0, 0, 0}, 1, i);
  EXPECT_EQ(Near({0, 0, 0}).size(), 8u);
}
