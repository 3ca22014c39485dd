// Remote configuration: values that the developers can change without an update. They are fetched once per UTC day and
// kept in the player's state, so they also hold offline.
#pragma once

#include <string>
#include <string_view>

#include "engine/object/ref.h"

class Texture;

class RemoteConfig {
 public:
  static std::string ConfigFileUrl();  // empty without a host
  static bool NeedFetchRemoteConfig();
  static void FetchRemoteConfig();
  static void CheckRemoteConfig();  // retries half an hour after a failure

  static std::string RecommendedVersion();
  static bool IsCurrentVersionRecommendedToUpgrade();
  static bool HasRecommendedVersionDisplayed();
  static bool NeedToShowRecommendedVersionUpgrade();
  static bool IsCurrentVersionBanned();
  static Ref<Texture> PreviewImage();  // of the recommended version; null until it is downloaded
  static void DestroyPreviewImage();

  // Compares dotted version numbers part by part. Returns less than 0 if `lhs` is older. If all common parts are equal,
  // the version with fewer parts is older.
  static int VersionCompare(std::string_view lhs, std::string_view rhs);
};
