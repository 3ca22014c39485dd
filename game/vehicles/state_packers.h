// Rotations and spins in 32 bits each, as cars send them to other peers. They lose what no eye sees.
#pragma once

#include <cstdint>

#include "engine/math/quaternion.h"

namespace CompressQuaternion {
int32_t Compress(const Quaternion& q);
Quaternion UnCompress(int32_t packed);
}  // namespace CompressQuaternion

namespace CompressVector3 {
// Each part within 30 on either side of 0.
int32_t CompressAnularVelocity(const Vector3& v);
Vector3 UnCompressAnularVelocity(int32_t packed);
}  // namespace CompressVector3
