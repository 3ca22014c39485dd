// Two copies of the player's progress, this device's and the cloud's: he chooses which one lives on.
#pragma once

#include "game/menu/ui_abstract_context.h"

class UICloudSave : public UIAbstractContext {
 public:
  using UIAbstractContext::UIAbstractContext;
};
