// Rate limits: what somebody can do too often costs him time, which comes back by itself. All times are in one unit,
// and may wrap.
#pragma once

#include <cstdint>
#include <unordered_map>

// Pays for one more thing of somebody, who keeps others busy until the given moment. False, and nothing is paid, when
// he has no time left for it.
bool SpendTime(uint32_t& busy, uint32_t now, uint32_t timeForThis, uint32_t most);

// The same for many, told apart by any number.
class RateLimiter {
 public:
  // What is free for somebody needs the time all the same, so that nobody sees the difference.
  bool Allow(uint64_t who, uint32_t now, uint32_t timeForThis, uint32_t most, bool isFree = false);

 private:
  std::unordered_map<uint64_t, uint32_t> _busy;
};
