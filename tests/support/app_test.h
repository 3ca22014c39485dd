// Fixture with an App for each test, and helpers that create components as content does.
//
//   class Gongs : public AppTest {};
//
//   TEST_F(Gongs, RingForTwoSeconds) {
//     Gong& gong = Make<Gong>(R"({ "_tone": 440, "_sound": "sounds/gong" })");
//     gong.Ring();
//     Pass(2);
//     EXPECT_FALSE(gong.IsRinging());
//   }
//
// Tests use the game's content. A test can add or replace files for itself:
//
//   Gongs() : AppTest({{"sounds/gong.json", R"({ "type": "Sound" })"}}) {}
//
// For tests with several players see peers.h. Make(app, ...) also works with their Apps.
#pragma once

#include <gtest/gtest.h>

#include <memory>
#include <string>

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/object/scene_object.h"
#include "tests/support/content_folder.h"

// Creates an object with its children. `written` has the format of a template file.
SceneObject& MakeObject(App& app, const std::string& written);
// Creates an object with a single component. Invalid fields fail the test.
Component& Make(App& app, const TypeInfo& type, const std::string& fields);
template <class T>
T& Make(App& app, const std::string& fields = "{}") {
  return static_cast<T&>(Make(app, TypeOf<T>(), fields));
}

class AppTest : public testing::Test {
 protected:
  explicit AppTest(const Files& added = {}, App::Options options = {}) : app(WithFiles(added, options)) {}

  void Step(int frames = 1) {
    while (frames-- > 0) app.Step(1.0 / 60);
  }
  void Pass(double seconds) { Step(static_cast<int>(seconds * 60 + 0.5)); }

  SceneObject& MakeObject(const std::string& written) { return ::MakeObject(app, written); }
  template <class T>
  T& Make(const std::string& fields = "{}") {
    return ::Make<T>(app, fields);
  }

  std::unique_ptr<ContentFolder> content;  // null if no file was added
  App app;

 private:
  const App::Options& WithFiles(const Files& added, App::Options& options) {
    if (!added.empty()) {
      content = std::make_unique<ContentFolder>(added, ContentFolder::Base::Game);
      options.content = content->Options().content;
    }
    return options;
  }
};
