#include "engine/math/matrix.h"

namespace {

const Quaternion Tilted = Quaternion::FromEuler({30, 90, 10});

void ExpectNear(const Vector3& a, const Vector3& b, float tolerance = 1e-4f) {
  EXPECT_LT(Distance(a, b), tolerance) << a.x << ' ' << a.y << ' ' << a.z << " is not " << b.x << ' ' << b.y << ' '
                                       << b.z;
}

}  // namespace

// The camera is east of the origin and looks north. Things farther east must appear on the right, higher ones on top,
// and more distant ones deeper.
TEST(Matrix, ProjectsTheLeftHandedWorldToTheRightSideOfTheScreen) {
  for (const Matrix4& projection : {Matrix4::Perspective(90, 2, 1, 100), Matrix4::Orthographic(10, 2, 1, 100)}) {
    Matrix4 clip = projection * Matrix4::View({5, 1, 0}, Quaternion::Identity);
    Vector3 point = ProjectPoint(clip, {9, 3, 10});
    ExpectNear(point, {0.2f, 0.2f, point.z});
    EXPECT_GT((clip * Vector4{9, 3, 10, 1}).w, 0) << "in front";
    ExpectNear(ProjectPoint(clip, {5, 1, 1}), {0, 0, -1});
    ExpectNear(ProjectPoint(clip, {5, 1, 100}), {0, 0, 1});
    ExpectNear(ProjectPoint(Inverse(clip), point), {9, 3, 10}, 0.01f);
  }
  Matrix4 lookingEast = Matrix4::View({5, 1, 0}, Quaternion::AngleAxis(90, Vector3::Up));
  ExpectNear(TransformPoint(lookingEast, {8, 1, 0}), {0, 0, 3});
  ExpectNear(TransformPoint(lookingEast, {5, 1, -2}), {2, 0, 0});
  EXPECT_EQ(ProjectPoint(Matrix4::Perspective(90, 2, 1, 100), {1, 2, 0}), Vector3::Zero) << "beside the camera";
}

TEST(Matrix, ScalesThenRotatesThenMoves) {
  Matrix4 matrix = Matrix4::TRS({1, 2, 3}, Tilted, {2, 3, 4});
  ExpectNear(TransformPoint(matrix, {1, 1, 1}), Vector3{1, 2, 3} + Tilted * Vector3{2, 3, 4});
  ExpectNear(TransformDirection(matrix, {1, 1, 1}), Tilted * Vector3{2, 3, 4});
  Matrix4 child = Matrix4::TRS({0, 5, 0}, Tilted, Vector3::One);
  ExpectNear(TransformPoint(matrix * child, {1, 1, 1}), TransformPoint(matrix, TransformPoint(child, {1, 1, 1})));
  EXPECT_EQ(Transposed(matrix).m[3], 1);
  EXPECT_EQ(Transposed(Transposed(matrix)), matrix);
}

TEST(Matrix, InverseOfTheTinyAndTheFlat) {
  Matrix4 tiny = Matrix4::TRS({1, 2, 3}, Tilted, Vector3::One * 1e-6f);
  ExpectNear(TransformDirection(Inverse(tiny), TransformDirection(tiny, {1, 2, 3})), {1, 2, 3});
  Matrix4 flat = Matrix4::TRS({1, 2, 3}, Tilted, {1, 0, 1});
  EXPECT_EQ(TransformPoint(Inverse(flat), {4, 5, 6}), Vector3::Zero);
}
