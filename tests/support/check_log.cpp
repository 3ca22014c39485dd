// Fails a test when one of its Apps logged an error or exception line that the test did not expect: exceptions of game
// code end up nowhere else. It is linked into every test program and needs no call. A test that provokes such a line
// says so before its App ends: EXPECT_TRUE(app.log.Expect(Log::Level::Error, "part of the text")).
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
