#include "engine/object/record_text.h"

#include <cmath>
#include <limits>

#include "engine/math/curve.h"

namespace {

enum class Rarity : uint8_t { Common, Rare = 5 };
const EnumMembers& MembersOf(Rarity) {
  static const EnumMembers members{{"Common", 0}, {"Rare", 5}};
  return members;
}

struct Wheel {
  static void Describe(Description& d) {
    FIELDS(d, Wheel, radius);
    d.Field("_driven", &Wheel::driven);
  }
  float radius = 0.5f;
  bool driven = false;
  bool operator==(const Wheel&) const = default;
};

struct Everything {
  static void Describe(Description& d) {
    FIELDS(d, Everything, flag, byte, whole, wide, narrow, broken, text, rarity, two, three, four, turn, colour, curve,
           wheels, flags, spare);
  }
  bool flag = false;
  uint8_t byte = 0;
  int whole = 0;
  int64_t wide = 0;
  float narrow = 0;
  double broken = 0;
  std::string text;
  Rarity rarity = Rarity::Common;
  Vector2 two;
  Vector3 three;
  Vector4 four;
  Quaternion turn;
  Colour colour;
  Curve curve;
  std::vector<Wheel> wheels;
  std::vector<bool> flags;
  Wheel spare;
  bool operator==(const Everything&) const = default;
};

TEST(RecordText, EveryTypeOfFieldSurvivesARoundTrip) {
  Everything record{true, 255, -7, std::numeric_limits<int64_t>::min(), 7.038531e-26f, 4294967295.123};
  record.text = "\"quoted\"\n\\ \xC3\xA9";
  record.rarity = Rarity::Rare;
  record.two = {0.1f, -0.0f};
  record.three = {1.0f / 3, -0.7f, 16777215};
  record.four = {1, 2, 3, 4};
  record.turn = Quaternion::FromEuler({10, 20, 30});
  record.colour = {0.1f, 2.5f, 0, 0.5f};
  record.curve = Curve({{0, 1, 0.1f, 0.2f}, {2, 3, 0, 0}});
  record.wheels = {{0.3f, true}, {}};
  record.flags = {true, false};
  record.spare = {0.25f, true};

  Everything back;
  ASSERT_TRUE(FromText(ToText(record), back));
  EXPECT_EQ(back, record);
  EXPECT_TRUE(std::signbit(back.two.y));
}

TEST(RecordText, HasMembersInTheOrderOfDeclaration) {
  EXPECT_EQ(ToText(Wheel{0.1f, true}), R"({"radius":0.1,"_driven":true})");
}

TEST(RecordText, ReadsOlderAndNewerTexts) {
  Everything record;
  record.spare = {1, true};
  record.wheels = {{}, {}, {}};
  record.whole = 3;
  EXPECT_TRUE(FromText(R"({"unknown": [1], "spare": {"radius": 2}, "wheels": [{"radius": 9}], "whole": "x"})", record));
  EXPECT_EQ(record.spare, (Wheel{2, true}));
  EXPECT_EQ(record.wheels, (std::vector<Wheel>{{9, false}}));
  EXPECT_EQ(record.whole, 3);
}

TEST(RecordText, ReadsTheShortFormsOfContent) {
  Everything record;
  EXPECT_TRUE(FromText(R"({"rarity": "Rare", "turn": [0, 90, 0], "colour": "#FF000080", "curve": "linear"})", record));
  EXPECT_EQ(record.rarity, Rarity::Rare);
  EXPECT_EQ(record.turn, Quaternion::FromEuler({0, 90, 0}));
  EXPECT_EQ(record.colour, Colour::FromHex("#FF000080"));
  EXPECT_EQ(record.curve, Curve::Linear());
  EXPECT_TRUE(FromText(R"({"rarity": 77, "curve": [[0, 1], [2, 5], [3, 0]]})", record));
  EXPECT_EQ(record.rarity, Rarity::Rare);
  EXPECT_EQ(record.curve, Curve::Smooth({{0, 1}, {2, 5}, {3, 0}}));
}

TEST(RecordText, RejectsInvalidTextsAndChangesNothing) {
  Wheel wheel{3, true};
  const std::string tooDeep = std::string(100000, '[') + std::string(100000, ']');
  for (std::string text : {std::string(), std::string("7"), std::string("[]"), std::string(R"({"radius": 1)"),
                           std::string(R"({"radius": 1, "radius": 2})"), tooDeep, "{\"radius\":" + tooDeep + "}"}) {
    EXPECT_FALSE(FromText(text, wheel)) << text.substr(0, 40);
    EXPECT_EQ(wheel, (Wheel{3, true}));
  }
}

TEST(RecordText, ErrorsNameLineAndColumn) {
  try {
    ValueFromText("{\n  \"a\": 1,\n  \"b\": ]\n}");
    FAIL();
  } catch (const ValueError& error) {
    EXPECT_NE(std::string(error.what()).find("line 3, column 8"), std::string::npos) << error.what();
  }
}

}  // namespace
