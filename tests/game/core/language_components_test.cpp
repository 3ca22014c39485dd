/*
 * Tests that components in a scene follow the chosen language. A folder of JSON texts supplies two
 * languages and a menu with a pair of flags and a title; the test reads them in English, switches
 * to German through StringLibrary and reads them again.
 */
#include "game/core/language_components.h"

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/object/world.h"
#include "game/core/string_library.h"
#include "tests/support/content_folder.h"

TEST(LanguageComponents, FollowTheLanguage) {
  ContentFolder folder(
      {{"texts/languages.json", R"({ "type": "LanguageList", "languages": ["texts/en", "texts/de"] })"},
       {"texts/en.json", R"({ "type": "LanguageTexts", "language": "English", "texts": {"a": "a"} })"},
       {"texts/de.json", R"({ "type": "LanguageTexts", "language": "German", "texts": {"a": "b"} })"},
       {"scenes.json", R"({ "type": "SceneList", "scenes": ["menu"] })"},
       {"menu.json", R"([
    { "name": "flags", "components": [{ "type": "LanguageSpecificEnabled", "_bindings": [
        { "language": "english", "enabled": "flags/english" }, { "language": "German", "enabled": "flags/german" } ] }],
      "children": [{ "name": "english" }, { "name": "german" }] },
    { "name": "title", "position": [10, 5, 2], "components": [{ "type": "LanguageSpecificOffset", "_bindings": [
        { "languages": ["french", "german"], "offset": [3, 0] }, { "languages": ["German"], "offset": [9, 9] } ] }] } ])"}});
  App::Options options = folder.Options();
  options.scene = "menu";
  App app(options);
  app.Step(1.0 / 60);
  SceneObject& flags = *app.Objects().FindNamed("flags");
  Transform& title = app.Objects().FindNamed("title")->GetTransform();
  auto shown = [&] { return std::pair(flags.At("english")->IsActive(), flags.At("german")->IsActive()); };
  // The binding says "english" and the language is called "English", so case is ignored.
  EXPECT_EQ(shown(), std::pair(true, false));
  // No binding fits English, so x and y stay, but z goes from 2 to 0.
  EXPECT_EQ(title.LocalPosition(), (Vector3{10, 5, 0}));
  StringLibrary::SetCurrentLanguage("German");
  // No step lies between the switch and this check: the change takes effect at once.
  EXPECT_EQ(shown(), std::pair(false, true));
  // Both bindings name German and the first one wins: 10 + 3 = 13, not 19.
  EXPECT_EQ(title.LocalPosition(), (Vector3{13, 5, 0}));
}
