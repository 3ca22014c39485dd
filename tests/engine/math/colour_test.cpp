#include "engine/math/colour.h"

TEST(Colour, HexSurvivesARoundTrip) {
  for (const char* text : {"#FF8000", "#12345678", "#00000000", "#FFFFFF"}) {
    ASSERT_TRUE(Colour::FromHex(text)) << text;
    EXPECT_EQ(ToHex(*Colour::FromHex(text)), text);
  }
  EXPECT_EQ(Colour::FromHex("#ffffffFF"), Colour::White);
  EXPECT_EQ(ToHex({7, -1, 0.5f, 1}), "#FF0080") << "beyond the range";
  for (const char* text :
       {"", "#", "FF8000", "#FF800", "#FF80001", "#GG0000", "#-10000", "#+10000", "#FF 000", "#0x1234"})
    EXPECT_FALSE(Colour::FromHex(text)) << text;
}
