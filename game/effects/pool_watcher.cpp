#include "game/effects/pool_watcher.h"

#include "engine/object/describe.h"

REGISTER_TYPE(PoolWatcher)
