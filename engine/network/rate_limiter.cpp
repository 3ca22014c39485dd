#include "engine/network/rate_limiter.h"

bool SpendTime(uint32_t& busy, uint32_t now, uint32_t timeForThis, uint32_t most) {
  const uint32_t since = busy - now <= most ? busy : now;  // otherwise `busy` is past, or the clock was set back
  if (since - now + timeForThis > most) return false;
  busy = since + timeForThis;
  return true;
}

bool RateLimiter::Allow(uint64_t who, uint32_t now, uint32_t timeForThis, uint32_t most, bool isFree) {
  std::erase_if(_busy, [now](auto& entry) { return static_cast<int32_t>(entry.second - now) <= 0; });
  const auto found = _busy.find(who);
  uint32_t busy = found == _busy.end() ? now : found->second;
  if (!SpendTime(busy, now, timeForThis, most)) return false;
  if (!isFree) _busy[who] = busy;
  return true;
}
