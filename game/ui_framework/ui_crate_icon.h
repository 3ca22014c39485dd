// One icon in a row of crates.
#pragma once

#include "engine/math/colour.h"
#include "engine/math/vector.h"
#include "game/ui_framework/context.h"
#include "game/ui_framework/context_values.h"

class UICrateIcon : public UIContext {
 public:
  const ContextMembers& Members() const override;
  explicit UICrateIcon(Callback<UICrateIcon*> onClicked) : _onClicked(std::move(onClicked)) {}

  Pushed<Colour> Color;
  Pushed<TweenBind<Vector3>> LocalPosition;
  Pushed<bool> Enabled{true};
  void OnClicked();

 private:
  Callback<UICrateIcon*> _onClicked;
};
