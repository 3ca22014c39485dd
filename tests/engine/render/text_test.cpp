// With the game's own fonts, and without a graphics context.
#include <set>

#include "engine/object/app.h"
#include "engine/object/scene_object.h"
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
}

TEST(Font, FindsForeignSignsInItsFallbacks) {
  App app;
  Font& font = *Font::Default(app);
  // What no font has is shown as a box; these must each have a shape of their own.
  const Vector2 box = font.Lay("\U0010FFFD").letters.at(0).uvMin;
  for (const char* sign : {"Ж", "ß", "ğ", "ไ", "中", "简", "한", "ひ", "ç", "Å"}) {
    EXPECT_NE(font.Lay(sign).letters.at(0).uvMin, box) << sign;
  }
  EXPECT_EQ(font.Lay("\xff\xe4").letters.size(), 2u);  // bytes that are no text do no harm
}

TEST(Font, KeepsItsLettersRightWhenTheTextureBeginsAnew) {
  App app;
  Font& font = *Font::Default(app);
  // How much of the letter's middle is covered.
  auto middleOf = [](const Vector2& uvMin, const Vector2& uvMax, const Picture& letters) {
    const Vector2 size{static_cast<float>(letters.width), static_cast<float>(letters.height)};
    const Vector2 at = Scale((uvMin + uvMax) / 2, size);
    return letters.At(static_cast<int>(at.x), static_cast<int>(at.y)).a;
  };
  TextMesh early;
  early.Update(app, "I", {.outlined = false});
  const Ref<Texture> before = *early.material.values.FindTexture(ValueIdOf("_MainTex"));

  std::string text;  // more Chinese signs than fit into the first, smallest texture
  for (char32_t sign = 0x4e00; sign < 0x4e00 + 400; ++sign) {
    text += {static_cast<char>(0xe0 | sign >> 12), static_cast<char>(0x80 | (sign >> 6 & 63)),
             static_cast<char>(0x80 | (sign & 63))};
  }
  const TextLayout all = font.Lay(text);
  ASSERT_NE(&font.Letters(), before.Get());
  std::set<std::pair<float, float>> places;
  for (const auto& sign : all.letters) places.insert({sign.uvMin.x, sign.uvMin.y});
  EXPECT_EQ(places.size(), 400u);
  const auto letter = font.Lay("I").letters.at(0);
  EXPECT_GT(middleOf(letter.uvMin, letter.uvMax, font.Letters().Pixels()), 0.5f);

  // A text that was brought up to date earlier in the same frame is still drawn with its own letters.
  ASSERT_TRUE(before);
  EXPECT_GT(middleOf(early.mesh.Vertices()[0].uv, early.mesh.Vertices()[3].uv, before->Pixels()), 0.5f);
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
