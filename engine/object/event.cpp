#include "engine/object/event.h"

#include "engine/object/app.h"
#include "engine/object/describe.h"

std::string NameInLog(const Referable* thing) {
  if (auto* component = dynamic_cast<const Component*>(thing)) return component->GetObject().Name();
  if (auto* object = dynamic_cast<const SceneObject*>(thing)) return object->Name();
  return thing ? TypeName(typeid(*thing)) : "";
}

void ReportException(std::exception_ptr error, const char* where, const Referable* thrower) {
  App::Current().log.Exception(std::string(where) + ": " + TextOf(error), NameInLog(thrower));
}
