#include "game/vehicles/ai/ai_library.h"

#include "engine/object/describe.h"

REGISTER_TYPE(AILibrary)

void AILibrary::Describe(Description&) {}
