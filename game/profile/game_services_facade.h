// The platform's game services: the player's account with its high score and achievements.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "game/core/service.h"

class IGameServicesFacade {
 public:
  virtual ~IGameServicesFacade() = default;
  static std::unique_ptr<IGameServicesFacade> OfDevice();

  // Without services on the device nothing happens, and onSuccess is never called.
  virtual void Login(std::function<void(bool success)> onSuccess) = 0;
  virtual bool IsLoggedIn() const = 0;
  virtual void UpdateHighScore(int score) = 0;
  virtual void SetAchievementProgress(const std::string&, double) {}  // in percent; ignored while logged out
};

class GameServicesFacade : public Service<IGameServicesFacade> {};
