#include "game/arena/area.h"

#include "engine/object/describe.h"

void Area::Describe(Description& d) { FIELDS(d, Area, centre, size); }
