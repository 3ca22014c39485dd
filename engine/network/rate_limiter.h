// Rate limiter: each action uses up part of a time budget that refills. All times are in one unit, and may wrap.
#pragma once

#include <cstdint>
#include <unordered_map>

// Token bucket: spends `timeForThis` of a budget of `most`. `busy` is its state: the time at which the budget will be
// full again. Returns false, and spends nothing, if too little is left.
bool SpendTime(uint32_t& busy, uint32_t now, uint32_t timeForThis, uint32_t most);

// One budget for each client, address or other key.
class RateLimiter {
 public:
  // A free action needs enough budget too but spends none of it, so that the client cannot tell the difference.
  bool Allow(uint64_t who, uint32_t now, uint32_t timeForThis, uint32_t most, bool isFree = false);

 private:
  std::unordered_map<uint64_t, uint32_t> _busy;
};
