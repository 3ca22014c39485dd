// Base of all screens, from the home page to the HUD of a match. The root of the screens, UIMainMenuBinding, owns them.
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

  Ref<UIAbstractContext> lastContext;  // shown again when this one closes; may be null

 protected:
  virtual void OnVisibilityChanged(bool) {}  // called even if nothing has changed
  // Action of the back key while this screen is the last one opened. It must be a member function, as only those can be
  // removed again. If it is empty, the key goes to the screen below.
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
