#include "engine/object/event.h"

#include "engine/object/app.h"

void ReportException(std::exception_ptr error, const char* where) {
  App::Current().log.Exception(std::string(where) + ": " + TextOf(error));
}
