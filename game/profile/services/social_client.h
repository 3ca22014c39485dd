// Interface of a social network's client library. Callbacks never come from within the call.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/object/event.h"
#include "engine/object/value.h"
#include "engine/render/texture.h"
#include "game/core/service.h"

class ISocialClient {
 public:
  struct Token {
    std::string text, userId;
  };
  struct Answer {
    std::string error;  // empty: it went well
    bool cancelled = false;
    Picture picture;
    Value data;
  };

  virtual ~ISocialClient() = default;
  static std::unique_ptr<ISocialClient> OfDevice();

  virtual void Initialise(Callback<> done) = 0;
  virtual bool IsInitialised() const = 0;
  virtual void ActivateApp() = 0;
  virtual void FetchDeferredLink(Callback<std::string> done) = 0;  // the link through which the game was installed

  // A login lasts until LogOut, also over several runs.
  virtual void LogIn(const std::vector<std::string>& readPermissions, Callback<const Answer&> done) = 0;
  virtual void LogOut() = 0;
  virtual bool IsLoggedIn() const = 0;
  virtual std::optional<Token> CurrentToken() const = 0;

  virtual void Get(const std::string& path, Callback<const Answer&> done) = 0;
  virtual void InviteToApp(const std::string& appLink, Callback<const Answer&> done) = 0;
  virtual void LogAppEvent(const std::string& name, std::optional<float> valueToSum, const Table& parameters) = 0;
};

class SocialClient : public Service<ISocialClient> {};
