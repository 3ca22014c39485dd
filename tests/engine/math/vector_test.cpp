#include "engine/math/vector.h"

TEST(Vector, EqualityIsExact) { EXPECT_NE((Vector3{1, 2, 3}), (Vector3{1, 2, 3.0001f})); }
