// What services have to show, on a card over everything else. It goes by its button or by the back key.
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
  double _end = 0;  // of the time for which it stays
  int _shownSeconds = -1;
  Callback<> _onClosed;
  Ref<UIMainMenuBinding> _screens;  // that it lies over
};
