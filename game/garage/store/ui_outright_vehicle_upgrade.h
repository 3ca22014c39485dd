// A vehicle's next level for gems, where the store sells them outright.
#pragma once

#include "game/menu/ui_abstract_context.h"

struct VehicleDefinition;

class UIOutrightVehicleUpgrade : public UIAbstractContext {
 public:
  using UIAbstractContext::UIAbstractContext;
  void Show(const VehicleDefinition& /*vehicle*/) {}
};
