// Lossy compression of rotations and spins to 32 bits each, for the states of cars.
#pragma once

#include <cstdint>

#include "engine/math/quaternion.h"

namespace CompressQuaternion {
int32_t Compress(const Quaternion& q);
Quaternion UnCompress(int32_t packed);
}  // namespace CompressQuaternion

namespace CompressVector3 {
// Components are clamped to 30 radians per second.
int32_t CompressAnularVelocity(const Vector3& v);
Vector3 UnCompressAnularVelocity(int32_t packed);
}  // namespace CompressVector3
