// Client library of the player-data backend: accounts, statistics and their leaderboards. Callbacks never come from
// within the call, and arguments are copied.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "game/core/service.h"

class IBackendClient {
 public:
  struct Entry {
    std::string playerId, displayName;
    int value = 0;
    int position = 0;  // from 0
  };
  using UserData = std::map<std::string, std::string>;

  virtual ~IBackendClient() = default;
  static std::unique_ptr<IBackendClient> OfDevice();

  virtual bool IsLoggedIn() const = 0;
  // Logs in with the account of this device, and creates it if there is none. Passes the player's id, or an error.
  using LoginDone = std::function<void(const std::string& playerId, const std::string& error)>;
  virtual void LogIn(const std::string& title, LoginDone done) = 0;
  virtual void SetDisplayName(const std::string& name) = 0;

  using Done = std::function<void(bool success)>;
  virtual void UpdateStatistic(const std::string& name, int value, Done done) = 0;
  // Null on failure. If the player has no entry, GetOwnEntry passes an empty list.
  using EntriesDone = std::function<void(const std::vector<Entry>*)>;
  virtual void GetLeaderboard(const std::string& name, int count, EntriesDone done) = 0;
  virtual void GetOwnEntry(const std::string& name, EntriesDone done) = 0;

  virtual void UpdateUserData(const UserData& data, const std::vector<std::string>& keysToRemove, Done done) = 0;
  virtual void GetUserData(const std::vector<std::string>& keys, std::function<void(const UserData*)> done) = 0;
};

class BackendClient : public Service<IBackendClient> {};
