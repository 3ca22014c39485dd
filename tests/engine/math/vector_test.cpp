#include "engine/math/box.h"
#include "engine/math/colour.h"
#include "engine/math/curve.h"
#include "engine/math/matrix.h"

TEST(Vector, EqualityIsExact) { EXPECT_NE((Vector3{1, 2, 3}), (Vector3{1, 2, 3.0001f})); }
