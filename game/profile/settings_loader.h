// Settings libraries that the makers put on their host in place of those of the content. There are none: nothing that
// is loaded from outside takes the place of what was tested with the game.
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
