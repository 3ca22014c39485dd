// A card over all other screens, in place of those that a platform's services would show. The menu implements it:
// "screens/service-card" has a component with this interface.
#pragma once

#include <string>

#include "engine/object/event.h"

class ServiceCard {
 public:
  // It can be closed after that many seconds. Returns null if there is no canvas to show it on.
  static ServiceCard* Show(const std::string& title, const std::string& text, int seconds = 0,
                           Callback<> onClosed = {});

  virtual ~ServiceCard() = default;
  virtual void Fill(const std::string& title, const std::string& text, int seconds, Callback<> onClosed) = 0;
  virtual void ShowLarge(const std::string& text) = 0;  // in place of the small text, e.g. a code to read out
  virtual void OnClosePressed() = 0;
};
