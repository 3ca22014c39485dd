// The player-data backend: an account for this device, its display name, and the scores of all players. While logged
// out, every operation except the login does nothing, and its callback is never called.
#pragma once

#include <string>
#include <vector>

#include "engine/object/app.h"
#include "engine/object/event.h"
#include "game/profile/cloud_saving.h"
#include "game/profile/services/backend_client.h"

class BackendFacade {
 public:
  using AccountType = CloudSaving::AccountType;
  using OnLogin = Callback<bool, AccountType, AccountType>;  // success, former and new type of account
  using Leaderboard = std::vector<IBackendClient::Entry>;
  using UserData = IBackendClient::UserData;

  static bool LoggedIn();
  static const std::string& BackendPlayerId() { return *_backendPlayerId; }  // empty before the first login
  static void SetBackendPlayerId(const std::string& id) { _backendPlayerId = id; }

  static bool CanLoginWithDeviceID() { return !LoggedIn(); }
  static bool CanLoginWithFacebook() { return false; }
  static bool CanLoginWithGameCenter() { return false; }
  static void LoginWithDeviceID(OnLogin onLogin);
  static void LoginWithFacebook(const std::string&, OnLogin) {}  // accounts of other networks are not supported
  static void LoginWithGameCenter(const std::string&, OnLogin) {}
  static void BackendLoginForCloudSaving() {}

  static void UpdateUserTitleDisplayName(const std::string& displayName);  // ignored unless it has 3 to 25 characters
  static void UpdateHighScore(const std::string& name, int score, Callback<bool> onSuccess);
  static void GetLeaderboard(const std::string& name, int requestCount, Callback<const Leaderboard*> onGetResult);
  // Position from 0, score and name. The position is -1 if the player has no entry.
  static void GetPlayerRank(const std::string& name, Callback<int, int, std::string> onGetResult);
  static void UpdateUserData(const UserData& data, const std::vector<std::string>& keysToRemove,
                             Callback<bool> onSuccess);
  static void GetUserData(const std::vector<std::string>& keys, Callback<const UserData*> onGetResult);

 private:
  static inline PerApp<std::string> _backendPlayerId;
};
