#include "game/arena/decor/set_to_origin.h"

#include "engine/object/describe.h"
#include "engine/object/transform.h"

REGISTER_TYPE(SetToOrigin)

void SetToOrigin::OnStart() { GetTransform().SetPosition({}); }
