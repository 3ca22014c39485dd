// A pickup that bots drive to.
#pragma once

#include <cstdint>

class Transform;

class IBotScannable {
 public:
  virtual ~IBotScannable() = default;
  virtual Transform& Place() = 0;
  virtual bool LocalCollected() const = 0;  // taken, as far as this peer knows
  virtual uint8_t Weight() const = 0;       // higher weights attract more
};
