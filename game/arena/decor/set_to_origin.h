// For objects that are moved aside while a level is edited.
#pragma once

#include "engine/object/component.h"

class SetToOrigin : public Component {
 public:
  void OnStart() override;
};
