#include "game/core/pool_watcher.h"

#include "engine/object/describe.h"

REGISTER_TYPE(PoolWatcher)
