// The key-value store that follows the player to other devices. What is set becomes part of it, and can be read, with
// the next synchronisation, all together; an absent key reads as 0, false or nothing.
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
  Event<> onChangedExternally;   // another device has written meanwhile: what was set here is dropped

  virtual int64_t GetLong(const std::string& key) const = 0;
  virtual bool GetBool(const std::string& key) const = 0;
  virtual std::string GetString(const std::string& key) const = 0;
  virtual void SetLong(const std::string& key, int64_t value) = 0;
  virtual void SetBool(const std::string& key, bool value) = 0;
  virtual void SetString(const std::string& key, const std::string& value) = 0;
};

class CloudStore : public Service<ICloudStore> {};

// Where the store of this device lies: a folder that the player shares between devices, by whatever means. Kept for
// later runs; without one nothing is ever synchronised.
void SetCloudFolder(const std::string& folder);
