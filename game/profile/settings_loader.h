// Would load settings libraries from a server, in place of those of the content. There are none: the game uses only the
// settings that it was tested with.
#pragma once

#include <string>

#include "engine/object/asset.h"
#include "engine/object/event.h"

class SettingsLoader {
 public:
  static void Preload() {}
  static void LoadRemoteSettings(Callback<bool> onComplete);
  static void UpdateAsset(const std::string& name, const Ref<Asset>& originalAsset, Callback<Ref<Asset>> onComplete);
};
