#include "engine/object/event.h"

#include "engine/object/app.h"

std::string TextOf(std::exception_ptr error) {
  try {
    std::rethrow_exception(error);
  } catch (const std::exception& known) {
    return known.what();
  } catch (...) {
    return "an exception of an unknown kind";
  }
}

void ReportException(std::exception_ptr error, const char* where) {
  App::Current().log.Exception(std::string(where) + ": " + TextOf(error));
}
