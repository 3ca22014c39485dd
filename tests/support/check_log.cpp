// Fails a test if one of its Apps logged an unexpected error or exception, as exceptions of game code appear only in
// the log. It is linked into every test program and needs no call. A test that causes such a line on purpose marks it
// before its App ends: EXPECT_TRUE(app.log.Expect(Log::Level::Error, "part of the text")).
#include <gtest/gtest.h>

#include "engine/object/app.h"

namespace {

void CheckLog(App& app) {
  for (const Log::Line& line : app.log.Unexpected()) {
    ADD_FAILURE() << "unexpected in the log: " << line.text << (line.about.empty() ? "" : " [" + line.about + "]");
  }
}

[[maybe_unused]] const bool installed = (App::SetOnEnd(&CheckLog), true);

}  // namespace
