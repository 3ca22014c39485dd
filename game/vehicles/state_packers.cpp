#include "game/vehicles/state_packers.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr uint32_t MaxOf(int bits) { return (1u << bits) - 1; }

uint32_t Pack(float value, float limit, int bits) {
  const float part = Clamp01((value + limit) / (2 * limit));
  return static_cast<uint32_t>(std::floor(part * static_cast<float>(MaxOf(bits)) + 0.5f));
}
float Unpack(uint32_t packed, int shift, float limit, int bits) {
  const uint32_t number = packed >> shift & MaxOf(bits);
  return static_cast<float>(number) / static_cast<float>(MaxOf(bits)) * 2 * limit - limit;
}

constexpr float Half = 0.70710653f;  // greatest value of any component but the largest
constexpr float FastestSpin = 30;    // radians per second

}  // namespace

// "Smallest three" encoding: two bits name the largest component, which follows from the other three.
int32_t CompressQuaternion::Compress(const Quaternion& q) {
  const float parts[] = {q.x, q.y, q.z, q.w};
  int largest = 0;
  for (int i = 1; i < 4; ++i) {
    if (std::fabs(parts[i]) > std::fabs(parts[largest])) largest = i;
  }
  const float sign = parts[largest] < 0 ? -1.0f : 1.0f;
  uint32_t packed = static_cast<uint32_t>(largest);
  for (int i = 0; i < 4; ++i) {
    if (i != largest) packed = packed << 10 | Pack(sign * parts[i], Half, 10);
  }
  return static_cast<int32_t>(packed);
}

Quaternion CompressQuaternion::UnCompress(int32_t packedSigned) {
  const auto packed = static_cast<uint32_t>(packedSigned);
  const uint32_t largest = packed >> 30;
  float parts[4];
  float rest = 1;
  int shift = 20;
  for (uint32_t i = 0; i < 4; ++i) {
    if (i == largest) continue;
    parts[i] = Unpack(packed, shift, Half, 10);
    rest -= parts[i] * parts[i];
    shift -= 10;
  }
  parts[largest] = std::sqrt(std::max(rest, 0.0f));
  return Normalised(Quaternion{parts[0], parts[1], parts[2], parts[3]});
}

int32_t CompressVector3::CompressAnularVelocity(const Vector3& v) {
  return static_cast<int32_t>(Pack(v.x, FastestSpin, 10) << 22 | Pack(v.y, FastestSpin, 12) << 10 |
                              Pack(v.z, FastestSpin, 10));
}

Vector3 CompressVector3::UnCompressAnularVelocity(int32_t packedSigned) {
  const auto packed = static_cast<uint32_t>(packedSigned);
  return {Unpack(packed, 22, FastestSpin, 10), Unpack(packed, 10, FastestSpin, 12), Unpack(packed, 0, FastestSpin, 10)};
}
