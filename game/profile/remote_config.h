// Live values that the game's makers change without an update. Once a UTC day they are fetched into the player's state,
// where everybody reads them, so they hold offline too.
#pragma once

#include <string>
#include <string_view>

#include "engine/object/ref.h"

class Texture;

class RemoteConfig {
 public:
  static std::string ConfigFileUrl();  // empty: there is no host
  static bool NeedFetchRemoteConfig();
  static void FetchRemoteConfig();
  static void CheckRemoteConfig();  // tries again, half an hour after something failed

  static std::string RecommendedVersion();
  static bool IsCurrentVersionRecommendedToUpgrade();
  static bool HasRecommendedVersionDisplayed();
  static bool NeedToShowRecommendedVersionUpgrade();
  static bool IsCurrentVersionBanned();
  static Ref<Texture> PreviewImage();  // of the recommended version; none while it is not here
  static void DestroyPreviewImage();

  // Below 0: the left one is older. Dotted numbers, part by part; with fewer of them a version is older.
  static int VersionCompare(std::string_view lhs, std::string_view rhs);
};
