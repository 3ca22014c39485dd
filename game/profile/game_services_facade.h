// The platform's game services: the player's account with its high score and achievements, and the screens that show
// them.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "game/core/service.h"

class IGameServicesFacade {
 public:
  virtual ~IGameServicesFacade() = default;
  static std::unique_ptr<IGameServicesFacade> OfDevice();

  virtual bool IsAvailable() const = 0;
  // Without services on the device nothing happens, and onSuccess is never called.
  virtual void Login(std::function<void(bool success)> onSuccess) = 0;
  virtual void Logout() = 0;
  virtual bool IsLoggedIn() const = 0;
  virtual std::string PlayerID() const = 0;

  // Ignored while logged out.
  virtual void UpdateHighScore(int score) = 0;
  virtual void SetAchievementProgress(const std::string& achievementID, double progress) = 0;  // in percent
  virtual void ResetAchievements(Callback<bool> done) = 0;                                     // for developers

  virtual void ShowLeaderboard() = 0;
  virtual void ShowAchievements() = 0;
};

class GameServicesFacade : public Service<IGameServicesFacade> {};

// Accepts every call, and only logs it.
class NullGameServices : public IGameServicesFacade {
 public:
  bool IsAvailable() const override { return true; }
  void Login(std::function<void(bool success)> onSuccess) override;
  void Logout() override { Log("Logout"); }
  bool IsLoggedIn() const override { return true; }
  std::string PlayerID() const override { return "fakeID"; }
  void UpdateHighScore(int score) override { Log("UpdateHighScore" + std::to_string(score)); }
  void SetAchievementProgress(const std::string& achievementID, double progress) override;
  void ResetAchievements(Callback<bool> done) override;
  void ShowLeaderboard() override { Log("ShowLeaderboard"); }
  void ShowAchievements() override { Log("ShowAchievements"); }

 private:
  static void Log(const std::string& operation);
};
