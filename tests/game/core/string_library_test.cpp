/*
 * Looks up and formats texts by language, searches names for bad words and compares strings as the
 * game does. The fixture starts an App on a content folder, and the library is then used through
 * static calls that share one current language. Failed lookups and formats come back as empty
 * text, and a bad format also leaves an exception in the log. The comparison functions need no app
 * and are checked from a table.
 */
#include "game/core/string_library.h"

#include "engine/device/preferences.h"
#include "engine/object/app.h"
#include "game/core/string_extensions.h"
#include "game/core/word_filter.h"

namespace {

class Strings : public testing::Test {
 protected:
  App app{{.content = "tests/game/core/content"}};
};

}  // namespace

TEST_F(Strings, AreFoundInTheCurrentLanguageAndNeverFail) {
  EXPECT_EQ(StringLibrary::GetString("greeting"), "Hello");
  StringLibrary::SetCurrentLanguage("German");
  EXPECT_EQ(StringLibrary::GetString("greeting"), "Hallo");
  // This text has no German version, so the English one steps in while German stays current.
  EXPECT_EQ(StringLibrary::GetString("only_english"), "English");
  EXPECT_EQ(StringLibrary::GetString(""), "");
  EXPECT_EQ(StringLibrary::GetString("missing"), "");
  EXPECT_EQ(StringLibrary::FormatString("missing", 1), "");
  // The number is written in the manner of the current language, hence the decimal comma.
  EXPECT_EQ(StringLibrary::FormatString("count", 1.5, "two"), "1,5 of two");
  // The pattern also wants {1}. A missing argument empties the whole text; nothing half filled is
  // returned.
  EXPECT_EQ(StringLibrary::FormatString("count", 1), "");
  EXPECT_TRUE(app.log.Expect(Log::Level::Exception, "there is no argument for {1}"));
  EXPECT_EQ(StringLibrary::FormatString("broken", 1), "");
  EXPECT_TRUE(app.log.Expect(Log::Level::Exception, "brace"));
}

TEST_F(Strings, OfferOnlyLanguagesThatHaveTexts) {
  EXPECT_EQ(StringLibrary::AvailableLanguages(), (std::vector<std::string>{"English", "German"}));
  // Names must match in case too: "german" is refused although "German" exists. After a refusal
  // the current language stays as it was.
  for (auto [name, complaint] : {std::pair{"german", "Language \"german\" not found"},
                                 {"Thai", "Language \"Thai\" not found"},
                                 {"", "Cannot set empty language"}}) {
    StringLibrary::SetCurrentLanguage(name);
    EXPECT_TRUE(app.log.Expect(Log::Level::Warning, complaint));
    EXPECT_EQ(StringLibrary::CurrentLanguage(), "English");
  }
}

TEST_F(Strings, BadWordsAreFoundInDisguise) {
  // Case, dots, spaces, umlauts and digits that stand for letters are all seen through, and a
  // match inside a longer name counts.
  for (const char* name : {"badword", "xBADWORDx", "b.a.d.w.o.r.d", "b4dw0rd", "BÄDWÖRD", "b a d w o r d", "ЖУКИ"}) {
    EXPECT_TRUE(WordFilter::IsUserNameContainsBadWords(name)) << name;
  }
  // A mere part of a listed word is no match, with or without dots.
  for (const char* name : {"", "good word", "bad", "b.a.d"}) {
    EXPECT_FALSE(WordFilter::IsUserNameContainsBadWords(name)) << name;
  }
}

TEST(StringExtensions, CompareNamesAsTheGameDoes) {
  // Equality and containment ignore case, beyond ASCII too, while the tests for start and end
  // respect it: "main" does not start with "MAIN". Note the row of "ab" and "abc", where the start
  // matches although b is the longer text.
  struct {
    const char *a, *b;
    bool equal, contains, starts, ends;
  } cases[] = {{"main", "MAIN", true, true, false, false},
               {"xmain", "main", false, true, false, true},
               {"Scenes/main", "MAIN", false, true, false, false},
               {"ab", "abc", false, false, true, false},
               {"abc", "bc", false, true, false, true},
               {"", "", true, true, true, true},
               {"Ärger", "äRGER", true, true, false, false},
               {"der Жук", "жУК", false, true, false, false},
               {"abd", "abc", false, false, false, false}};
  for (auto& [a, b, equal, contains, starts, ends] : cases) {
    EXPECT_EQ(FastCompare(a, b), equal) << a << " " << b;
    EXPECT_EQ(FastContains(a, b), contains) << a << " " << b;
    EXPECT_EQ(FastStartsWith(a, b), starts) << a << " " << b;
    EXPECT_EQ(FastEndsWith(a, b), ends) << a << " " << b;
  }
}
