// Clicks its object by the space or enter key, for those who play with keys.
#pragma once

#include "engine/object/component.h"

class UIKeyClick : public Component {
 public:
  void OnFrame() override;
};
