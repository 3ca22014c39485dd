// Card over all screens, on which services show something. Its button or the back key closes it.
#pragma once

#include <string>

#include "game/profile/services/service_card.h"
#include "game/ui_framework/context_members.h"

class Description;
class UIMainMenuBinding;

class UIServiceCard : public UIBinding, public ServiceCard {
 public:
  static void Describe(Description& d);
  const ContextMembers& Members() const override;

  void Fill(const std::string& title, const std::string& text, int seconds, Callback<> onClosed) override;
  void ShowLarge(const std::string& text) override { TextLarge = text; }

  void OnFrame() override;
  void OnDisable() override;
  void OnClosePressed() override;
  void OnBackPressed();

  ContextSetter<std::string> TextTitle, TextBody, TextLarge, TextSecondsLeft;
  ContextSetter<bool> VisibleClose, VisibleSecondsLeft;

 private:
  double _end = 0;  // until when it cannot be closed
  int _shownSeconds = -1;
  Callback<> _onClosed;
  Ref<UIMainMenuBinding> _screens;  // that it lies over
};
