// Base of all screens, from the home page to what is seen over a match. The root of the screens owns them.
#pragma once

#include "game/ui_framework/context.h"
#include "game/ui_framework/context_values.h"

class PlayerPersistentState;
class UIMainMenuBinding;

class UIAbstractContext : public UIContext {
 public:
  explicit UIAbstractContext(UIMainMenuBinding& parentBinding) : _parentBinding(parentBinding) {}
  const ContextMembers& Members() const override;

  bool Visible() const { return _isVisible; }
  virtual void SetVisible(bool visible);

 protected:
  virtual void OnVisibilityChanged(bool) {}  // also when it is set to what it was
  PlayerPersistentState& PlayerState() const;
  UIMainMenuBinding& ParentBinding() const { return _parentBinding; }

 private:
  UIMainMenuBinding& _parentBinding;
  ContextSetter<bool> _Visible{false};
  bool _isVisible = false;
};
