// A row that shows one mission: on its own screen, and after a life.
#pragma once

#include <string>

#include "engine/render/texture.h"
#include "game/ui_framework/context.h"
#include "game/ui_framework/context_values.h"

class UIMissionElement : public UIContext {
 public:
  enum class Visibility { Active, Done, Reward };
  const ContextMembers& Members() const override;

  Pushed<std::string> TextDescription;
  Pushed<int> TextReward;
  Pushed<Ref<Texture>> Icon;
  Pushed<int> VisibleState;
  void SetVisibleState(Visibility state) { VisibleState = state; }
};
