#include "engine/math/matrix.h"

Matrix4 Matrix4::TRS(const Vector3& position, const Quaternion& rotation, const Vector3& scale) {
  Vector3 x = rotation * Vector3::Right * scale.x;
  Vector3 y = rotation * Vector3::Up * scale.y;
  Vector3 z = rotation * Vector3::Forward * scale.z;
  return {{x.x, x.y, x.z, 0, y.x, y.y, y.z, 0, z.x, z.y, z.z, 0, position.x, position.y, position.z, 1}};
}

Matrix4 Matrix4::View(const Vector3& position, const Quaternion& rotation) {
  Quaternion back = Inverse(rotation);
  return TRS(-(back * position), back, Vector3::One);
}

Matrix4 Matrix4::Perspective(float verticalDegrees, float aspect, float near, float far) {
  float zoom = 1 / std::tan(verticalDegrees / 2 * DegreesToRadians);
  float depth = far - near;
  return {{zoom / aspect, 0, 0, 0, 0, zoom, 0, 0, 0, 0, (far + near) / depth, 1, 0, 0, -2 * far * near / depth, 0}};
}

Matrix4 Matrix4::Orthographic(float left, float right, float bottom, float top, float near, float far) {
  Vector3 size{right - left, top - bottom, far - near};
  Vector3 middle = -Vector3{(right + left) / size.x, (top + bottom) / size.y, (far + near) / size.z};
  return {{2 / size.x, 0, 0, 0, 0, 2 / size.y, 0, 0, 0, 0, 2 / size.z, 0, middle.x, middle.y, middle.z, 1}};
}

Matrix4 operator*(const Matrix4& a, const Matrix4& b) {
  Matrix4 result;
  for (int column = 0; column < 16; column += 4) {
    const float* v = b.m + column;
    for (int row = 0; row < 4; ++row)
      result.m[column + row] = a.m[row] * v[0] + a.m[row + 4] * v[1] + a.m[row + 8] * v[2] + a.m[row + 12] * v[3];
  }
  return result;
}

Matrix4 Transposed(const Matrix4& matrix) {
  Matrix4 result;
  for (int i = 0; i < 16; ++i) result.m[i] = matrix.m[i % 4 * 4 + i / 4];
  return result;
}

// By the 2×2 determinants of the upper and the lower two rows; in double, for objects scaled to almost nothing.
Matrix4 Inverse(const Matrix4& matrix) {
  double m[16];
  for (int i = 0; i < 16; ++i) m[i] = matrix.m[i];
  auto pair = [&m](int a, int b, int row) {
    return m[a * 4 + row] * m[b * 4 + row + 1] - m[b * 4 + row] * m[a * 4 + row + 1];
  };
  double u01 = pair(0, 1, 0), u02 = pair(0, 2, 0), u03 = pair(0, 3, 0);
  double u12 = pair(1, 2, 0), u13 = pair(1, 3, 0), u23 = pair(2, 3, 0);
  double l01 = pair(0, 1, 2), l02 = pair(0, 2, 2), l03 = pair(0, 3, 2);
  double l12 = pair(1, 2, 2), l13 = pair(1, 3, 2), l23 = pair(2, 3, 2);
  double determinant = u01 * l23 - u02 * l13 + u03 * l12 + u12 * l03 - u13 * l02 + u23 * l01;
  Matrix4 result{{}};
  if (determinant == 0) return result;
  const double parts[16] = {m[5] * l23 - m[9] * l13 + m[13] * l12,   -m[1] * l23 + m[9] * l03 - m[13] * l02,
                            m[1] * l13 - m[5] * l03 + m[13] * l01,   -m[1] * l12 + m[5] * l02 - m[9] * l01,
                            -m[4] * l23 + m[8] * l13 - m[12] * l12,  m[0] * l23 - m[8] * l03 + m[12] * l02,
                            -m[0] * l13 + m[4] * l03 - m[12] * l01,  m[0] * l12 - m[4] * l02 + m[8] * l01,
                            m[7] * u23 - m[11] * u13 + m[15] * u12,  -m[3] * u23 + m[11] * u03 - m[15] * u02,
                            m[3] * u13 - m[7] * u03 + m[15] * u01,   -m[3] * u12 + m[7] * u02 - m[11] * u01,
                            -m[6] * u23 + m[10] * u13 - m[14] * u12, m[2] * u23 - m[10] * u03 + m[14] * u02,
                            -m[2] * u13 + m[6] * u03 - m[14] * u01,  m[2] * u12 - m[6] * u02 + m[10] * u01};
  for (int i = 0; i < 16; ++i) result.m[i] = static_cast<float>(parts[i] / determinant);
  return result;
}
