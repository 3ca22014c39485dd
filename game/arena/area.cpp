#include "game/arena/area.h"

#include "engine/object/describe.h"

void Area::Describe(Description& d) { d.Field("centre", &Area::centre).Field("size", &Area::size); }
