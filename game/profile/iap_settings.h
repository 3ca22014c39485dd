// What the store sells: the library "Libraries/IAP-settings".
#pragma once

#include <string>
#include <vector>

#include "game/core/script_library.h"

class Description;

class IAPSettings : public ScriptLibrary<IAPSettings> {
 public:
  static constexpr const char* LibraryName = "Libraries/IAP-settings";
  static void Describe(Description& d);

  struct GemPack {
    static void Describe(Description& d);
    std::string IAPProductID;  // the store's name for it
  };
  const std::vector<GemPack>& GemPacks() const { return _gemPacks; }

 private:
  std::vector<GemPack> _gemPacks;
};
