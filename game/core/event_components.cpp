#include "game/core/event_components.h"

#include "engine/object/describe.h"

REGISTER_TYPE(GenericEvent)
REGISTER_TYPE(DestroyWatcher)

void GenericEvent::Describe(Description& d) {
  d.Field("_event", &GenericEvent::_event).Operation("SendEvent", &GenericEvent::SendEvent);
}
