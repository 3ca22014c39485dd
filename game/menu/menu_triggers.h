// What moves the menu from one screen to another.
#pragma once

enum class MenuTrigger {
  Go = 0,
  GoTutorialMenu = 1,
  GoMain = 2,
  GoGacha = 3,
  GoTutorial = 4,
  Connected = 5,
  Disconnected = 6
};
