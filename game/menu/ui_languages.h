// The languages of the game, each under its own name.
#pragma once

#include <string>

#include "game/menu/ui_abstract_context.h"
#include "game/ui_framework/context_list.h"

class UILanguage : public UIContext {
 public:
  UILanguage(Callback<std::string> onChosen, std::string name)
      : _onChosen(std::move(onChosen)), _name(std::move(name)) {}
  const ContextMembers& Members() const override;
  Pushed<std::string> TextName;
  Pushed<bool> VisibleChosen;
  void OnPressed() { _onChosen(_name); }

 private:
  Callback<std::string> _onChosen;
  std::string _name;  // as the game's texts know it
};

class UILanguages : public UIAbstractContext {
 public:
  using UIAbstractContext::UIAbstractContext;
  const ContextMembers& Members() const override;
  void OnBackPressed() { GoBack(); }

 protected:
  void OnVisibilityChanged(bool visible) override;
  Callback<> BackAction() override { return {this, &UILanguages::OnBackPressed}; }

 private:
  void LanguageSelectionChanged(std::string name);
  ContextList<UILanguage> LanguageSelection;
};
