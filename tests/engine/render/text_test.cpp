// Uses the game's own fonts, without a graphics context.
#include <algorithm>
#include <set>

#include "engine/device/letters.h"
#include "engine/device/texts.h"
#include "engine/object/app.h"
#include "engine/object/scene_object.h"
#include "engine/render/distance_field.h"
#include "engine/render/world_text.h"

TEST(Font, LaysTextOutInLines) {
  App app;
  Font& font = *Font::Default(app);
  const TextLayout one = font.Lay("Crown", TextAlignment::Left), two = font.Lay("Crown\nX", TextAlignment::Right);
  ASSERT_EQ(one.letters.size(), 5u);
  ASSERT_EQ(two.letters.size(), 6u);
  EXPECT_EQ(one.width, two.width);
  EXPECT_FLOAT_EQ(two.height, 2 * one.height);
  EXPECT_GT(one.letters[1].min.x, one.letters[0].min.x);
  EXPECT_NEAR(two.letters[0].min.x, one.letters[0].min.x - one.width, 1e-4f);
  EXPECT_NEAR(two.letters[5].min.y, two.letters[0].min.y - font.LineHeight(), 0.1f);
  EXPECT_EQ(two.letters[5].character, 6);
  EXPECT_TRUE(font.Lay("").letters.empty());
  EXPECT_EQ(font.Lay("a\tb").letters.size(), 2u);  // a gap, not a box
}

TEST(Font, FindsMissingCharactersInItsFallbacks) {
  App app;
  Font& font = *Font::Default(app);
  // Characters without a glyph share one box, so each of these must have its own shape.
  const Glyph* box = font.Lay("\U0010FFFD").letters.at(0).glyph;
  for (const char* sign : {"Ж", "ß", "ğ", "ไ", "中", "简", "한", "ひ", "ç", "Å", "م", "ש", "ह", "😀"}) {
    EXPECT_NE(font.Lay(sign).letters.at(0).glyph, box) << sign;
  }
  EXPECT_EQ(font.Lay("\xff\xe4").letters.size(), 2u);  // invalid UTF-8 does no harm
}

// Names may be Hebrew or Arabic in any language of the game.
TEST(Font, WritesHebrewAndArabicFromTheRight) {
  App app;
  Font& font = *Font::Default(app);
  const std::pair<std::string, std::string> cases[] = {{"אב,גד!joined", "דג,בא!joined"},
                                                       {"Anna:אב", "Anna:בא"},
                                                       {"אב12:30", "12:30בא"},
                                                       {"א١٢ב", "ב١٢א"},
                                                       {"\u202eab joined", "abjoined"}};
  for (auto& [text, expected] : cases) {
    std::vector<TextLayout::Letter> letters = font.Lay(text).letters;
    std::ranges::sort(letters, {}, [](auto& letter) { return letter.min.x + letter.max.x; });
    std::string seen;
    for (const TextLayout::Letter& letter : letters) {
      size_t end = static_cast<size_t>(letter.character);
      NextLetter(text, end);
      seen += text.substr(letter.character, end - letter.character);
    }
    EXPECT_EQ(seen, expected) << text;
  }
  const float left = font.Lay("אב joined", TextAlignment::Left).letters.at(0).min.x;
  EXPECT_LT(left, 0.1f) << "the space is at the wrong end";
}

// The default font has only one of the two characters. From two fonts, they would differ in weight.
TEST(Font, TakesAllChineseCharactersFromOneFont) {
  App app;
  Font& font = *Font::Default(app);
  const char* japaneseToo = "追";
  const Glyph* usual = font.Lay(japaneseToo).letters.at(0).glyph;
  ASSERT_TRUE(app.Part<Texts>().SetCurrentLanguage("Chinese (Simplified)"));
  const TextLayout chinese = font.Lay("追踪 A");
  EXPECT_NE(chinese.letters.at(0).glyph, usual);
  EXPECT_EQ(font.Lay("追").letters.at(0).glyph, chinese.letters.at(0).glyph);
  ASSERT_TRUE(app.Part<Texts>().SetCurrentLanguage("Japanese"));
  EXPECT_EQ(font.Lay(japaneseToo).letters.at(0).glyph, usual);
}

TEST(TextMesh, WaitsUntilAllNewGlyphsAreOnTheAtlas) {
  App app;
  std::string text;
  constexpr int Count = 3 * TextureAtlas::LettersPerFrame;
  for (char32_t sign = 0x4e00; sign < 0x4e00 + Count; ++sign) {
    text += {static_cast<char>(0xe0 | sign >> 12), static_cast<char>(0x80 | (sign >> 6 & 63)),
             static_cast<char>(0x80 | (sign & 63))};
  }
  TextMesh mesh;
  for (int frame = 1; frame <= 4; ++frame) {
    app.Step(0.02);
    const bool isWhole = frame * TextureAtlas::LettersPerFrame >= Count;
    ASSERT_EQ(mesh.Update(app, text, {.outlined = false}), isWhole) << frame;
    EXPECT_EQ(mesh.mesh.Indices().size(), isWhole ? 6u * Count : 0);
  }
  std::set<std::tuple<float, float, int>> places;
  for (const Vertex& vertex : mesh.mesh.Vertices()) places.insert({vertex.uv.x, vertex.uv.y, vertex.page});
  EXPECT_EQ(places.size(), 4u * Count);
}

TEST(TextureAtlas, StartsOverWhenItIsFull) {
  App app;
  TextureAtlas& atlas = app.Part<TextureAtlas>();
  TextMesh mesh;
  mesh.Update(app, "I", {});
  const int before = atlas.Version();
  const DistanceField large{250, 250, std::vector<uint8_t>(250 * 250)};
  int count = 0;
  while (atlas.AddLetter(large)) ++count;
  EXPECT_GT(count, 100);
  EXPECT_EQ(atlas.Version(), before);  // everything shown in this frame stays valid
  app.Step(0.02);
  EXPECT_NE(atlas.Version(), before);
  EXPECT_TRUE(atlas.AddLetter(large));
  EXPECT_TRUE(mesh.Update(app, "I", {}));
}

TEST(WorldText, KnowsItsWidthAtOnce) {
  App app;
  WorldText& text = SceneObject::Create("text").Add<WorldText>();
  text.SetText("+10");
  const float width = text.Width();
  EXPECT_GT(width, 1);
  text.SetSize(2);
  EXPECT_FLOAT_EQ(text.Width(), 2 * width);
  text.GetTransform().SetPosition({5, 0, 0});
  EXPECT_NEAR(text.Bounds().centre.x, 5, 0.2f);
  text.SetText("+1000");
  EXPECT_GT(text.Width(), 3 * width);
}
