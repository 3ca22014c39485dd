// One App for one test, and components made as content would make them.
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
// The content is the game's own. A test adds files to it, or replaces some, for itself alone:
//
//   Gongs() : AppTest({{"sounds/gong.json", R"({ "type": "Sound" })"}}) {}
//
// For tests with several players see peers.h; Make(app, ...) serves their Apps too.
#pragma once

#include <gtest/gtest.h>

#include <memory>
#include <string>

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/object/scene_object.h"
#include "tests/support/content_folder.h"

// Makes an object, with all below it, from what a template file would hold.
SceneObject& MakeObject(App& app, const std::string& written);
// An object with that one component. A field that does not fit fails the test.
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

  std::unique_ptr<ContentFolder> content;  // none when no file was added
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
