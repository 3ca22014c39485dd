// A card over everything else: in place of the screens that the platform's services would show by themselves. The menu
// makes it: "screens/service-card" has a component with this interface.
#pragma once

#include <string>

#include "engine/object/event.h"

class ServiceCard {
 public:
  // It can be closed once the seconds have passed. None when there is no canvas to show it on.
  static ServiceCard* Show(const std::string& title, const std::string& text, int seconds = 0,
                           Callback<> onClosed = {});

  virtual ~ServiceCard() = default;
  virtual void Fill(const std::string& title, const std::string& text, int seconds, Callback<> onClosed) = 0;
  virtual void ShowLarge(const std::string& text) = 0;  // to be read out, in place of a body
  virtual void OnClosePressed() = 0;
};
