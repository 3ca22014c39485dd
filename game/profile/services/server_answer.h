// Answers of a server's desk. One that has another form than it should counts as none, so that whoever asked still
// hears of it.
#pragma once

#include <exception>
#include <optional>

#include "engine/object/app.h"
#include "engine/object/value.h"

template <class F>
auto ReadAnswer(const Value& answer, F read) -> std::optional<decltype(read(answer))> {
  if (answer.IsNothing()) return std::nullopt;
  try {
    return read(answer);
  } catch (const std::exception& error) {
    App::Current().log.Warning(std::string("An answer of the server makes no sense: ") + error.what());
    return std::nullopt;
  }
}
