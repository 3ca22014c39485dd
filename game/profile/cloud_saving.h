// The copy of the player's state in the cloud.
#pragma once

#include <memory>

#include "game/core/service.h"

class CloudSaving : public Service<CloudSaving> {
 public:
  virtual ~CloudSaving() = default;
  static std::unique_ptr<CloudSaving> OfDevice() { return std::make_unique<CloudSaving>(); }

  virtual void Init() {}      // after a login to the game services; a device without them has nothing to prepare
  virtual void SaveData() {}  // something of worth has changed
};
