// What the store sells: the library "Libraries/IAP-settings".
#pragma once

#include <string>
#include <vector>

#include "engine/object/setting.h"
#include "game/core/script_library.h"

class Description;

struct GemPack {
  static void Describe(Description& d);
  std::string IAPProductID;  // the store's name for it
  int gem = 0;
  int gemParticle = 0;  // so many fly to the counter
};

class IAPSettings : public ScriptLibrary<IAPSettings> {
 public:
  static constexpr const char* LibraryName = "Libraries/IAP-settings";
  static void Describe(Description& d);

  using GemPack = ::GemPack;
  Setting<int> PayerBWaitingHours{"_payerBWaitingHours", 168};  // from a purchase to its end as a recent one
  Setting<int> CoinDoublerLastHours{"_coinDoublerLastHours", 168};
  Setting<int> CoinDoublerCoolDownHours{"_coinDoublerCoolDownHours", 48};  // before it is offered again
  const std::vector<GemPack>& GemPacks() const { return _gemPacks; }
  std::vector<std::string> ProductIDs() const;  // all that the store is asked about

 private:
  std::vector<GemPack> _gemPacks;
};
