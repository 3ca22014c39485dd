// The social network: the player's identity there, and friends who play the game too. The relay uses the same user ids.
//
// Use it through SocialNetworkFacade. LoggedIn is cheap to call. Callbacks come later, except for cached pictures.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/object/event.h"
#include "engine/object/value.h"
#include "game/core/service.h"

class Texture;

// A friend who plays the game too. The constructor requests the picture.
class FriendInfo : public Referable {
 public:
  FriendInfo(std::string id, std::string name);
  const std::string& ID() const { return _id; }
  const std::string& Name() const { return _name; }               // the first name
  const Ref<Texture>& ProfilePic() const { return _profilePic; }  // null until it is loaded
  Callback<bool, Ref<Texture>> pictureLoaded;                     // for the screen that waits for it

 private:
  void OnPicture(bool success, Ref<Texture> picture);
  std::string _id, _name;
  Ref<Texture> _profilePic;
};

class ISocialNetwork {
 public:
  using Friends = std::vector<std::shared_ptr<FriendInfo>>;

  virtual ~ISocialNetwork() = default;
  static std::unique_ptr<ISocialNetwork> OfDevice();

  virtual bool LoggedIn() = 0;
  virtual bool LoggingIn() const = 0;
  virtual void Init(Callback<bool> onInitCB) = 0;  // not called if it is initialised already
  virtual void InitCallback() = 0;
  virtual std::string UserID() const = 0;
  virtual void SetUserID(const std::string& id) = 0;
  virtual std::string Token() const = 0;
  virtual bool InitFinished() const = 0;
  virtual void Login(Callback<bool> loginResult) = 0;
  virtual void LogOut() = 0;
  virtual void GetPhoto(Callback<bool, Ref<Texture>> result) = 0;  // the player's own
  virtual const Friends& FriendList() const = 0;
  virtual void SetFriendList(Friends friends) = 0;
  virtual int NumberOfFriends() const = 0;
  virtual void GetFriendsList(int count, Callback<bool> friendsListResult) = 0;
  virtual Ref<Texture> GetCachedProfilePicture(const std::string& id) const = 0;
  // Calls back only with a picture: at once if it is cached, otherwise after the player's own picture is loaded the
  // next time.
  virtual void GetProfilePic(const std::string& id, Callback<Ref<Texture>> gotPicture) = 0;
  virtual void InviteFriends(Callback<bool> result) = 0;
  virtual void GetPicture(const std::string& id, Callback<bool, Ref<Texture>> complete) = 0;
  virtual void LogAppEvent(const std::string& evt, std::optional<float> valToSum, const Table& parameters) = 0;
  virtual void LogUnlockedAchievementEvent(const std::string& description) = 0;
  virtual void LogAchievedLevelEvent(const std::string& level) = 0;
  virtual void LogCompletedTutorialEvent(const std::string& contentId, bool success) = 0;
};

class SocialNetworkFacade : public Service<ISocialNetwork> {
 public:
  static bool LoggedIn() { return Instance().LoggedIn(); }
  static bool LoggingIn() { return Instance().LoggingIn(); }
  static std::string UserID() { return Instance().UserID(); }
  static void SetUserID(const std::string& id) { Instance().SetUserID(id); }
  static std::string Token() { return Instance().Token(); }
  static const ISocialNetwork::Friends& FriendList() { return Instance().FriendList(); }
  static int NumberOfFriends() { return Instance().NumberOfFriends(); }

  static void Init(Callback<bool> onInitCB = {}) { Instance().Init(std::move(onInitCB)); }
  static void InitCallback() { Instance().InitCallback(); }
  static void Login(Callback<bool> loginResult) { Instance().Login(std::move(loginResult)); }
  static void LogOut() { Instance().LogOut(); }
  static void GetFriendsList(int count, Callback<bool> result) { Instance().GetFriendsList(count, std::move(result)); }
  static void InviteFriends(Callback<bool> result) { Instance().InviteFriends(std::move(result)); }
  static bool CanInvite();  // there is a link to send them

  static void GetPhoto(Callback<bool, Ref<Texture>> result) { Instance().GetPhoto(std::move(result)); }
  static Ref<Texture> GetCachedProfilePicture(const std::string& id) { return Instance().GetCachedProfilePicture(id); }
  static void GetProfilePic(const std::string& id, Callback<Ref<Texture>> gotPicture) {
    Instance().GetProfilePic(id, std::move(gotPicture));
  }
  static void GetPicture(const std::string& id, Callback<bool, Ref<Texture>> complete) {
    Instance().GetPicture(id, std::move(complete));
  }

  static void LogAppEvent(const std::string& evt, std::optional<float> valToSum = {}, const Table& parameters = {}) {
    Instance().LogAppEvent(evt, valToSum, parameters);
  }
  static void LogUnlockedAchievementEvent(const std::string& description) {
    Instance().LogUnlockedAchievementEvent(description);
  }
  static void LogAchievedLevelEvent(const std::string& level) { Instance().LogAchievedLevelEvent(level); }
  static void LogCompletedTutorialEvent(const std::string& contentId, bool success) {
    Instance().LogCompletedTutorialEvent(contentId, success);
  }
};
