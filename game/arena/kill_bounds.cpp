#include "game/arena/kill_bounds.h"

#include "engine/object/describe.h"

REGISTER_TYPE(KillBounds)

void KillBounds::Describe(Description&) {}
