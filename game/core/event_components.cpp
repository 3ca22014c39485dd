#include "game/core/event_components.h"

#include "engine/object/describe.h"

REGISTER_TYPE(GenericEvent)
REGISTER_TYPE(DestroyWatcher)

void GenericEvent::Describe(Description& d) {
  FIELDS(d, GenericEvent, _event);
  d.Operation("SendEvent", &GenericEvent::SendEvent);
}
