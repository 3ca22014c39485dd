#include "engine/device/texts.h"
#include "engine/content/assets.h"
#include "engine/device/format.h"
#include "engine/object/app.h"

// A text with a broken brace, or under a misspelt key, would be missing on its screen without any error line.
TEST(TextData, CanBeFilledInAndFoundInEveryLanguage) {
  App app;
  auto list = app.Part<Assets>().Load<LanguageList>("texts/languages");
  ASSERT_TRUE(list);
  const auto& english = list->languages[0]->texts.entries;
  const FormatArgument arguments[] = {1, 2, 3};
  for (auto& language : list->languages) {
    for (auto& [key, text] : language->texts.entries) {
      EXPECT_NO_THROW(FormatText(text, arguments)) << language->language << ": " << key;
      EXPECT_TRUE(english.contains(key)) << language->language << ": " << key;
    }
  }
}
