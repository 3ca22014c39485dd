// What a match tells the player on the screen. Its parts are set from all over the game; the screens show them.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/math/colour.h"
#include "engine/math/vector.h"
#include "engine/object/event.h"
#include "game/core/powerup_type.h"

struct UIPauseMenu {
  bool Visible = false;
  bool VisibleFoldout = false;
};

// After a life: what the crowns bring, and the way on.
class UIEndScreen : public Referable {
 public:
  void Show(bool doubleCoins, int prevAmountOfCoins, int score, std::function<void()> onPlayPressed,
            std::function<void()> onAnimationFinished);
  bool Visible = false;
  bool DoubleCoins = false;
  int Score = 0, PrevAmountOfCoins = 0;
  Vector3 PositionScoreStart, PositionScoreFinal;  // in the world of the screens
};

class UIHiddenVehicleUnlock : public Referable {
 public:
  void RunHiddenVehicleUnlock(std::function<void()> onFinished, const std::string& vehicleName);
  bool Visible = false;
  std::string VehicleName;
};

class UIGamePrivateMatch : public Referable {
 public:
  // onFailed: the player could not come back.
  void StartReconnectionProcess(std::function<void()> onFailed) { _onFailed = std::move(onFailed); }

 private:
  std::function<void()> _onFailed;
};

class UIGame : public Referable {
 public:
  void AddMessage(const std::string& text);
  void ClearMessages() { Messages.clear(); }
  void QueueFacebookNotification(const std::string& message, const std::string& socialNetworkId);
  void ShowForceLeave();            // the match goes on without the others
  void ShowControlsNotification();  // for some seconds

  bool Visible = false;
  bool VisibleSteerControls = false;
  bool VisibleSteering = false;  // the hint how to steer
  bool VisiblePowerUpButton = false, VisiblePowerUpState = false;
  PowerupType PowerUpIcon = PowerupType::None;
  bool VisiblePlayPrompt = false;  // to press the power-up button
  bool VisibleControlsNotification = false;
  bool VisiblePingIndicator = false;
  Colour ColorPingIndicator;
  bool VisibleConnectionNotification = false;

  // Set by the player's driver, and silent once it is gone.
  Callback<bool> onLeftButtonPressed, onRightButtonPressed;
  Callback<> onPowerUpPressed;

  UIPauseMenu PauseMenu;
  UIEndScreen EndScreen;
  UIHiddenVehicleUnlock HiddenVehicleUnlock;
  UIGamePrivateMatch PrivateMatch;

  struct Message {
    std::string text;
    double until;  // real time
  };
  std::vector<Message> Messages;
};
