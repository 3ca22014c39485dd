// For what is moved aside while a level is written.
#pragma once

#include "engine/object/component.h"

class SetToOrigin : public Component {
 public:
  void OnStart() override;
};
