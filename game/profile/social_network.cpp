#include "game/profile/social_network.h"

#include <map>

#include "engine/device/device.h"
#include "engine/device/letters.h"
#include "engine/object/app.h"
#include "engine/render/texture.h"
#include "game/profile/services/service_settings.h"
#include "game/profile/services/social_client.h"

FriendInfo::FriendInfo(std::string id, std::string name) : _id(std::move(id)), _name(std::move(name)) {
  SocialNetworkFacade::GetPicture(_id, {this, &FriendInfo::OnPicture});
}

void FriendInfo::OnPicture(bool success, Ref<Texture> picture) {
  if (success) _profilePic = picture;
  pictureLoaded(success, picture);
}

namespace {

using Answer = ISocialClient::Answer;

ISocialClient& Client() { return SocialClient::Instance(); }

std::string TextAt(const Table& table, const char* key) {
  const Value* value = table.Find(key);
  return value && value->Is<std::string>() ? value->As<std::string>() : "";
}

class FacebookImplmentation : public ISocialNetwork, public Referable {
 public:
  bool LoggedIn() override {
    if (!Client().IsInitialised() && !_initialising) Client().Initialise({});
    return Client().IsLoggedIn();
  }
  bool LoggingIn() const override { return _loggingIn; }
  std::string UserID() const override { return _userID; }
  void SetUserID(const std::string& id) override { _userID = id; }
  std::string Token() const override {
    const auto token = Client().CurrentToken();
    return token ? token->text : "";
  }
  bool InitFinished() const override { return _initFinished; }
  const Friends& FriendList() const override { return _friendList; }
  void SetFriendList(Friends friends) override { _friendList = std::move(friends); }
  int NumberOfFriends() const override { return static_cast<int>(_friendList.size()); }

  void Init(Callback<bool> onInitCB) override {
    if (Client().IsInitialised()) return Activate();
    if (onInitCB) _onInitCB.push_back(std::move(onInitCB));
    if (!std::exchange(_initialising, true)) Client().Initialise({this, &FacebookImplmentation::InitCallback});
  }

  void InitCallback() override {
    _initFinished = true;
    _initialising = false;
    const bool success = Client().IsInitialised();
    if (success) {
      Activate();
    } else {
      App::Current().log.Warning("Failed to Initialize the Facebook SDK");
    }
    for (auto& waiting : std::exchange(_onInitCB, {})) waiting(success);
  }

  void Login(Callback<bool> loginResult) override {
    Client().LogIn({"public_profile", "email", "user_friends"}, {this, &FacebookImplmentation::AuthCallback});
    _loginResult = std::move(loginResult);
    _loggingIn = true;
  }

  void LogOut() override {
    Client().LogOut();
    _loginResult = {};
    _userID.clear();
    _friendList.clear();
  }

  void GetPhoto(Callback<bool, Ref<Texture>> result) override {
    if (_userID.empty()) {
      const auto token = LoggedIn() ? Client().CurrentToken() : std::nullopt;
      if (!token || token->userId.empty()) return result(false, nullptr);
      _userID = token->userId;
    }
    if (const Ref<Texture> known = GetCachedProfilePicture(_userID)) {
      result(true, known);
      if (!_gotProfilePhoto.empty()) {
        App::Current().log.Warning("Waiting for async picture load of a cached photo");
      }
      return TellOfPhoto();
    }
    Client().Get("/me/picture?type=normal", {this, [this, result, id = _userID](const Answer& answer) {
                                               if (!answer.error.empty() || answer.picture.pixels.empty()) {
                                                 return result(false, nullptr);
                                               }
                                               result(true, Keep(id, answer.picture));
                                               TellOfPhoto();
                                             }});
  }

  void GetFriendsList(int count, Callback<bool> result) override {
    Client().Get("/me/friends?fields=id,first_name,limit=" + std::to_string(count),
                 {this, [this, result](const Answer& answer) { OnFriends(answer, result); }});
  }

  void GetPicture(const std::string& id, Callback<bool, Ref<Texture>> complete) override {
    if (const Ref<Texture> known = GetCachedProfilePicture(id)) return complete(true, known);
    Client().Get(id + "/picture?type=normal", {this, [this, id, complete](const Answer& answer) {
                                                 if (!answer.error.empty() || answer.cancelled) {
                                                   return complete(false, nullptr);
                                                 }
                                                 complete(true, Keep(id, answer.picture));
                                               }});
  }

  Ref<Texture> GetCachedProfilePicture(const std::string& id) const override {
    const auto found = _profilePictureCache.find(UpperCase(id));
    return found == _profilePictureCache.end() ? nullptr : found->second.get();
  }

  void GetProfilePic(const std::string& id, Callback<Ref<Texture>> gotPicture) override {
    if (id.empty()) return;
    if (const Ref<Texture> known = SocialNetworkFacade::GetCachedProfilePicture(id)) return gotPicture(known);
    _gotProfilePhoto.emplace_back(id, std::move(gotPicture));
  }

  void InviteFriends(Callback<bool> result) override {
    if (!Client().IsLoggedIn() || !SocialNetworkFacade::CanInvite()) return result(false);
    Client().InviteToApp(ServiceSettings::Instance()->AppLinkURL(),
                         {this, [result](const Answer& answer) {
                            if (!answer.error.empty()) App::Current().log.Warning("Error occured " + answer.error);
                            result(answer.error.empty());
                          }});
  }

  void LogAppEvent(const std::string& evt, std::optional<float> valToSum, const Table& parameters) override {
    if (Client().IsInitialised()) return Client().LogAppEvent(evt, valToSum, parameters);
    SocialNetworkFacade::Init({this, [evt, valToSum, parameters](bool success) {
                                 if (success) Client().LogAppEvent(evt, valToSum, parameters);
                               }});
  }
  void LogUnlockedAchievementEvent(const std::string& description) override {
    SocialNetworkFacade::LogAppEvent("fb_mobile_achievement_unlocked", {}, {{"fb_description", description}});
  }
  void LogAchievedLevelEvent(const std::string& level) override {
    SocialNetworkFacade::LogAppEvent("fb_mobile_level_achieved", {}, {{"fb_level", level}});
  }
  void LogCompletedTutorialEvent(const std::string& contentId, bool success) override {
    SocialNetworkFacade::LogAppEvent("fb_mobile_tutorial_completion", {},
                                     {{"fb_content_id", contentId}, {"fb_success", success ? 1 : 0}});
  }

 private:
  void Activate() {
    Client().ActivateApp();
    Client().FetchDeferredLink({this, [](std::string address) {
                                  if (!address.empty()) App::Current().Part<Device>().OpenAddress(address);
                                }});
  }

  void AuthCallback(const Answer& answer) {
    const bool success = Client().IsLoggedIn();
    if (success) {
      const auto token = Client().CurrentToken();
      _userID = token ? token->userId : "";
    } else {
      App::Current().log.Info("User cancelled login " + answer.error);
    }
    _loggingIn = false;
    std::exchange(_loginResult, {})(success);
  }

  void OnFriends(const Answer& answer, const Callback<bool>& result) {
    if (!answer.error.empty()) return result(false);
    const Table* told = answer.data.Peek<Table>();
    const Value* data = told ? told->Find("data") : nullptr;
    _friendList.clear();  // only here, so that a failed request keeps the old list
    if (const auto* friends = data ? data->Peek<Value::Array>() : nullptr) {
      for (const Value& each : *friends) {
        const Table* one = each.Peek<Table>();
        if (one) _friendList.push_back(std::make_shared<FriendInfo>(TextAt(*one, "id"), TextAt(*one, "first_name")));
      }
    }
    result(true);
  }

  // Caches the first picture of each user for good.
  Ref<Texture> Keep(const std::string& id, const Picture& picture) {
    std::unique_ptr<Texture>& kept = _profilePictureCache[UpperCase(id)];
    if (!kept) {
      kept = std::make_unique<Texture>();
      kept->SetPixels(picture);
    }
    return kept.get();
  }

  void TellOfPhoto() {
    for (auto& [id, gotPicture] : std::exchange(_gotProfilePhoto, {})) {
      if (const Ref<Texture> known = GetCachedProfilePicture(id)) gotPicture(known);
    }
  }

  Callback<bool> _loginResult;
  std::vector<Callback<bool>> _onInitCB;
  bool _initialising = false, _initFinished = false, _loggingIn = false;
  std::vector<std::pair<std::string, Callback<Ref<Texture>>>> _gotProfilePhoto;  // waiting, by user id
  std::map<std::string, std::unique_ptr<Texture>> _profilePictureCache;          // by id in upper case
  std::string _userID;
  Friends _friendList;
};

class NullSocialNetwork : public ISocialNetwork {
 public:
  NullSocialNetwork() { _white.SetPixels({1, 1, {255, 255, 255, 255}}); }

  bool LoggedIn() override { return false; }
  bool LoggingIn() const override { return false; }
  void Init(Callback<bool> onInitCB) override { onInitCB(true); }
  void InitCallback() override {}
  std::string UserID() const override { return ""; }
  void SetUserID(const std::string&) override {}
  std::string Token() const override { return ""; }
  bool InitFinished() const override { return true; }
  void Login(Callback<bool> loginResult) override { loginResult(true); }
  void LogOut() override {}
  void GetPhoto(Callback<bool, Ref<Texture>> result) override { result(true, &_white); }
  const Friends& FriendList() const override { return _friendList; }
  void SetFriendList(Friends friends) override { _friendList = std::move(friends); }
  int NumberOfFriends() const override { return 0; }
  void GetFriendsList(int, Callback<bool> result) override { result(true); }
  Ref<Texture> GetCachedProfilePicture(const std::string&) const override { return &_white; }
  void GetProfilePic(const std::string&, Callback<Ref<Texture>> gotPicture) override { gotPicture(&_white); }
  void InviteFriends(Callback<bool> result) override { result(true); }
  void GetPicture(const std::string&, Callback<bool, Ref<Texture>> complete) override { complete(true, &_white); }
  void LogAppEvent(const std::string&, std::optional<float>, const Table&) override {}
  void LogUnlockedAchievementEvent(const std::string&) override {}
  void LogAchievedLevelEvent(const std::string&) override {}
  void LogCompletedTutorialEvent(const std::string&, bool) override {}

 private:
  mutable Texture _white;
  Friends _friendList;
};

}  // namespace

bool SocialNetworkFacade::CanInvite() {
  const auto settings = ServiceSettings::Instance();
  return settings && !settings->AppLinkURL().empty();
}

std::unique_ptr<ISocialNetwork> ISocialNetwork::OfDevice() {
  return ChooseService<ISocialNetwork, FacebookImplmentation, NullSocialNetwork>();
}
