// The copy of the player's state in the cloud.
#pragma once

#include <memory>

class CloudSaving {
 public:
  virtual ~CloudSaving() = default;
  static CloudSaving& Instance();
  static void Use(std::unique_ptr<CloudSaving> saving);  // in place of the device's own

  virtual void Init() {}  // after a login to the game services; a device without them has nothing to prepare
};
