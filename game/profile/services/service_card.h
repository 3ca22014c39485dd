// A card over everything else: in place of the screens that the platform's services would show by themselves.
#pragma once

#include <string>

#include "game/ui_framework/context_members.h"

class Description;
class UIMainMenuBinding;

class ServiceCard : public UIBinding {
 public:
  static void Describe(Description& d);
  const ContextMembers& Members() const override;

  // It can be closed once the seconds have passed. None when there is no canvas to show it on.
  static ServiceCard* Show(const std::string& title, const std::string& text, int seconds = 0,
                           Callback<> onClosed = {});

  void OnFrame() override;
  void OnDisable() override;
  void OnClosePressed();
  void OnBackPressed();

  ContextSetter<std::string> TextTitle, TextBody, TextSecondsLeft;
  ContextSetter<std::string> TextLarge;  // to be read out, in place of a body
  ContextSetter<bool> VisibleClose, VisibleSecondsLeft;

 private:
  double _end = 0;  // of the time for which it stays
  int _shownSeconds = -1;
  Callback<> _onClosed;
  Ref<UIMainMenuBinding> _screens;  // that it lies over
};
