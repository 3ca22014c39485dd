// Destroys a pool when the object that holds its items is disabled, as when its scene is unloaded.
#pragma once

#include "engine/object/component.h"
#include "game/core/generic_pool.h"

class PoolWatcher : public Component {
 public:
  Ref<GenericPool> genericPool;

  void OnDisable() override {
    if (genericPool) genericPool->Destroy();
  }
};
