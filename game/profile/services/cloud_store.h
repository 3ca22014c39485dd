// Cloud key-value store, shared by the player's devices. Values that are set take effect together, at the next
// synchronisation; only then can they be read. A missing key reads as 0, false or an empty text.
#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "engine/object/event.h"
#include "game/core/service.h"

class ICloudStore {
 public:
  virtual ~ICloudStore() = default;
  static std::unique_ptr<ICloudStore> OfDevice();

  virtual void Initialise() = 0;
  virtual void Synchronise() = 0;
  Event<bool> onDidSynchronise;  // success
  Event<> onChangedExternally;   // another device has written: unsynchronised changes of this one are dropped

  virtual int64_t GetLong(const std::string& key) const = 0;
  virtual bool GetBool(const std::string& key) const = 0;
  virtual std::string GetString(const std::string& key) const = 0;
  virtual void SetLong(const std::string& key, int64_t value) = 0;
  virtual void SetBool(const std::string& key, bool value) = 0;
  virtual void SetString(const std::string& key, const std::string& value) = 0;
};

class CloudStore : public Service<ICloudStore> {};

// Sets the folder for the store: one that the player shares between devices by any means. It is saved for later runs.
// Without a folder, nothing is synchronised.
void SetCloudFolder(const std::string& folder);
