// Base of all screens, from the home page to what is seen over a match. The root of the screens owns them.
#pragma once

#include <string>

#include "engine/object/event.h"
#include "game/menu/menu_triggers.h"
#include "game/ui_framework/context.h"
#include "game/ui_framework/context_values.h"

class PlayerPersistentState;
class UIMainMenuBinding;
class VehicleLibrary;

class UIAbstractContext : public UIContext {
 public:
  explicit UIAbstractContext(UIMainMenuBinding& parentBinding) : _parentBinding(parentBinding) {}
  const ContextMembers& Members() const override;

  bool Visible() const { return _Visible.Last(); }
  virtual void SetVisible(bool visible);

  Ref<UIAbstractContext> lastContext;  // what is shown again when this one closes; none: what lay behind it

 protected:
  virtual void OnVisibilityChanged(bool) {}  // also when it is set to what it was
  // What the back key does while this screen is the last that was opened: a member function, for only those can be
  // taken back. Without one the key reaches what lies below.
  virtual Callback<> BackAction() { return {}; }
  void GoBack();                            // hides this screen and shows `lastContext`
  void Say(const std::string& text) const;  // in the message box
  void Ask(const std::string& question, Callback<bool> onAnswered) const;

  UIMainMenuBinding& ParentBinding() const { return _parentBinding; }
  PlayerPersistentState& PlayerState() const;
  ::VehicleLibrary& VehicleLibrary() const;
  void Fire(MenuTrigger trigger) const;  // to the menu's state machine

 private:
  UIMainMenuBinding& _parentBinding;
  ContextSetter<bool> _Visible{false};
};
