#include "game/vehicles/ai/ai_collection.h"

#include "engine/object/describe.h"

REGISTER_TYPE(AICollection)

void AICollection::Describe(Description& d) { FIELDS(d, AICollection, _aiLibraries); }
