// What the screens of private matches have in common: the way into a room, and the way home when it is gone.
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
  static constexpr double MaxWait = 5;    // seconds, for the line
  using UIAbstractContext::UIAbstractContext;

 protected:
  static RelayClient& Client();
  static Ref<PrivateGameRoom> GameRoom();  // the present one; none while the game manager has another kind of room

  static std::string ShownCode();  // the room's, as players read it

  // Until rooms can be entered, however often the line has to be tried; at most so long. IsLineReady tells whether it
  // has come true.
  Routine WaitForLine(double seconds);
  static bool IsLineReady();

  // Makes the game manager ready for a private room, which is to be created or joined next.
  void EnterPrivateRoom(const std::string& code);
  // The player's own vehicle and its skin: what he enters a room with.
  std::string OwnVehicle() const;
  uint8_t OwnSkin() const;

  // The rules of a match in words.
  static std::string ModeText(PrivateMatchSettings::GameModes mode);
  static std::string GoalText(PrivateMatchSettings::GameModes mode, int goal);
  static std::string TimeText(int minutes);

  // The room is gone. The reason is a text's key; none where the player has left by himself.
  void GoHome(const std::string& reason);
};
