// Base of the screens of private matches: entering a room, and returning to the menu when it is gone.
#pragma once

#include <cstdint>
#include <string>

#include "engine/time/routine.h"
#include "game/match/private_match/private_match_settings.h"
#include "game/menu/ui_abstract_context.h"

class PrivateGameRoom;
class RelayClient;

class UIPrivateMatchContext : public UIAbstractContext {
 public:
  static constexpr int CodeVersion = 50;  // matches of other versions cannot be joined
  static constexpr double MaxWait = 5;    // seconds, for the connection
  using UIAbstractContext::UIAbstractContext;

 protected:
  static RelayClient& Client();
  static Ref<PrivateGameRoom> GameRoom();  // the current one; null while the game manager has another kind of room

  static std::string ShownCode();  // of the room, without the prefix

  // Waits until rooms can be joined, and reconnects if necessary, for at most `seconds`. Check IsLineReady afterwards.
  Routine WaitForLine(double seconds);
  static bool IsLineReady();

  // Prepares the game manager for a private room. Create or join it next.
  void EnterPrivateRoom(const std::string& code);
  // The vehicle and the skin with which the player enters a room.
  std::string OwnVehicle() const;
  uint8_t OwnSkin() const;

  // The rules of a match in words.
  static std::string ModeText(PrivateMatchSettings::GameModes mode);
  static std::string GoalText(PrivateMatchSettings::GameModes mode, int goal);
  static std::string TimeText(int minutes);

  // Returns to the menu after the room is gone. reason: key of a text; empty if the player has chosen to leave.
  void GoHome(const std::string& reason);
};
