/*
 * Exercises a wide set of small helpers: codes, text formats, time, chance, lists, geometry and
 * sorting. Many tests are tables of inputs with their expected results, including the input that
 * must fail. The App in the fixture has its clock set to second 1000 and supplies the log, the
 * network time and the frames that some helpers depend on. Where a helper draws random values, the
 * tests check properties of the outcome and not exact values.
 */
#include "game/core/utils.h"

#include <climits>

#include "engine/network/relay_client.h"
#include "engine/object/describe.h"
#include "game/core/space_utils.h"

namespace {

class UtilsTest : public testing::Test {
 protected:
  App app{{.utc = 1000}};
};

}  // namespace

TEST_F(UtilsTest, CodesCarryRegionAndVersion) {
  struct {
    int value;
    const char* code;
  } cases[] = {{0, ""}, {35, "Z"}, {36, "01"}, {50, "E1"}, {150, "64"}, {1296, "001"}};
  // The digits run from the lowest to the highest: "E1" is 14 + 1 * 36 = 50 and "64" is 6 + 4 * 36
  // = 150. Zero has no digits at all, so its code is empty.
  for (auto& [value, code] : cases) {
    EXPECT_EQ(Utils::EncodeBase36(value), code);
    EXPECT_EQ(Utils::DecodeBase36(code), value);
  }
  EXPECT_EQ(Utils::DecodeBase36("z"), 35);
  // An unknown character counts as -1 in its place, here 5 + 36 * -1 = -31, and is not reported as
  // an error.
  EXPECT_EQ(Utils::DecodeBase36("5!"), 5 - 36);  // no digit
  Utils::DecodeBase36("ZZZZZZZZZZZZ");           // typed by a player: must not crash
  int region, version;
  Utils::ExtractVersionAndRegion(Utils::ConvertVersionAndRegion(11, 50), region, version);
  EXPECT_EQ(region, 11);
  EXPECT_EQ(version, 50);
}

TEST_F(UtilsTest, HexadecimalTexts) {
  EXPECT_EQ(Utils::GetHexString(-1), "FFFFFFFF");
  EXPECT_EQ(Utils::GetHexString(255), "000000FF");
  struct {
    const char* text;
    int value;
  } cases[] = {{"FFFFFFFF", -1}, {" ff ", 255}, {"", 7}, {"12x", 7}, {"-5", 7}, {"123456789", 7}};
  // The 7 is the fallback for text that cannot be read, such as a sign, a stray letter or a ninth
  // digit. Eight digits are taken as a 32-bit pattern, so "FFFFFFFF" gives back the -1 it was made
  // from.
  for (auto& [text, value] : cases) EXPECT_EQ(Utils::FromHexString(text, 7), value) << text;
}

TEST_F(UtilsTest, PricesAndColours) {
  // Only the last separator survives, in its original form, so the result may hold a decimal comma
  // or a point.
  EXPECT_EQ(Utils::StrippingLocalisedPrice("1.299,00 €"), "1299,00");
  EXPECT_EQ(Utils::StrippingLocalisedPrice("$1,299.99"), "1299.99");
  EXPECT_EQ(Utils::StrippingLocalisedPrice("free"), "");
  // Half of 255 is 127.5, which is rounded up to 128, or 80 in hexadecimal. The alpha of 0.2 is
  // dropped.
  EXPECT_EQ(Utils::CreateColoredString("x", {1, 0.5f, 0, 0.2f}), "<color=#FF8000>x</color>");
}

TEST_F(UtilsTest, StoredTimes) {
  EXPECT_EQ(Utils::GetEpochSeconds(86400.9), 86400);
  // The fraction is cut off towards zero; rounding down would give -1.
  EXPECT_EQ(Utils::GetEpochSeconds(-0.9), 0);
  // This is more than 2147483647, the largest 32-bit signed value, so the result needs a wider
  // type.
  EXPECT_EQ(Utils::GetEpochSeconds(3e9), 3000000000) << "after January 2038";
  // The stored time is second 999, just before the clock. It has passed by itself, but not with 1
  // added to it.
  EXPECT_TRUE(Utils::CheckTimer("1970-01-01 00:16:39", 0));  // the clock stands at 1000
  EXPECT_FALSE(Utils::CheckTimer("1970-01-01 00:16:39", 1));
  EXPECT_FALSE(Utils::CheckTimer("", 0));
  EXPECT_TRUE(app.log.Expect(Log::Level::Warning, "DateTime string is null or empty."));
}

TEST_F(UtilsTest, FlagsAndChoices) {
  std::vector<bool> flags(40);
  flags[0] = flags[33] = true;
  // Flags are packed 32 to an integer, lowest bit first: flag 0 is worth 1 in the first, and flag
  // 33 is bit 1 of the second, worth 2.
  EXPECT_EQ(Utils::IntFromFlagArray(flags, 2), (std::vector{1, 2}));

  const std::vector<float> weights{0, 1, 3};
  int counts[3] = {};
  for (int i = 0; i < 4000; ++i) ++counts[Utils::IndexWithProb(weights)];
  EXPECT_EQ(counts[0], 0);
  // A quarter of 4000 draws is 1000, with a standard deviation of about 27, so a margin of 100 is
  // rarely exceeded by chance. A weight of 0 must never be drawn.
  EXPECT_NEAR(counts[1], 1000, 100);
  EXPECT_NEAR(counts[2], 3000, 100);
  const int array[] = {1, 2, 3};
  EXPECT_EQ(Utils::GetIndexClamped(array, 40), 3);
  // Tail positions count back from the last element, so 2 of three elements is the first.
  EXPECT_EQ(Utils::GetTailElement(array, 2), 1);
}

TEST_F(UtilsTest, ListsThatAreTooShortDoNoHarm) {
  std::vector<int> none, one{7};
  EXPECT_EQ(Utils::RandomElement(one), 7);
  EXPECT_THROW(Utils::RandomElement(none), std::out_of_range);
  EXPECT_THROW(Utils::GetIndexClamped(none, 3), std::out_of_range);
  EXPECT_THROW(Utils::GetTailElement(one, 1), std::out_of_range);
  // The weight of 0 rules out the first index, so the choice falls on the second, which the list
  // of one element lacks.
  EXPECT_THROW(Utils::GetRandomWithProb(one, std::vector<float>{0, 1}), std::out_of_range);
}

TEST_F(UtilsTest, TheNetworkClockBeginsAnew) {
  const double now = app.Part<RelayClient>().Time();
  EXPECT_NEAR(Utils::ComputeServerTimeDifference(now - 5), 5, 1e-6);
  EXPECT_NEAR(Utils::ComputeServerTimeDifference(now + 5), -5, 1e-6);
  // A 32-bit count of milliseconds ends at 4294967.295 s. A stamp of 4294960 therefore lies 7.295
  // s before the restart, and the time since then is added.
  EXPECT_NEAR(Utils::ComputeServerTimeDifference(4294960), 7.295 + now, 1e-6);
}

TEST_F(UtilsTest, DelayedActionsEndWithTheirOwner) {
  auto owner = std::make_unique<Referable>();
  // The listener outlives the owner, so when the second call does not come, the owner's end is
  // what stopped it. Ten frames of 0.02 s are twice the delay.
  Referable listener;
  int calls = 0;
  const Callback<> count(&listener, [&] { ++calls; });
  Utils::RunDelayedAction(owner.get(), count, 0.1f);
  for (int i = 0; i < 10; ++i) app.Step(0.02);
  EXPECT_EQ(calls, 1);
  Utils::RunDelayedAction(owner.get(), count, 0.1f);
  owner.reset();
  for (int i = 0; i < 10; ++i) app.Step(0.02);
  EXPECT_EQ(calls, 1);
}

TEST_F(UtilsTest, MovingAverageBeginsWithZeros) {
  BufferedAverage average(3);
  // The window of three starts full of zeros: (3 + 0 + 0) / 3 = 1, then (3 + 3 + 0) / 3 = 2. Clear
  // brings the zeros back.
  EXPECT_EQ(average.GetAverage(3), 1);
  EXPECT_EQ(average.GetAverage(3), 2);
  average.Clear();
  EXPECT_EQ(average.GetAverage(3), 1);
}

TEST_F(UtilsTest, RaysMeetOnlyTheFrontOfAPlane) {
  struct {
    Vector3 origin, direction;
    bool meets;
    float distance;
  } cases[] = {{{0, 5, 0}, {0, -1, 0}, true, 5},
               {{0, -5, 0}, {0, 1, 0}, false, -5},
               {{0, 5, 0}, {1, 0, 0}, false, 0},
               {{0, 5, 0}, {0, 1, 0}, false, -5}};
  // The distance is written on a miss too, as 0 for a parallel ray and as a negative number for
  // rays that run along the normal. Callers must go by the returned flag.
  for (auto& [origin, direction, meets, distance] : cases) {
    float found;
    EXPECT_EQ(Utils::RaycastPlane(Vector3::Up, 0, origin, direction, found), meets);
    EXPECT_FLOAT_EQ(found, distance);
  }
}

TEST_F(UtilsTest, SwipesCountWithinAnEighthOfATurn) {
  for (float angle : {0.0f, 22.0f, -22.0f, 23.0f, 180.0f}) {
    const float radians = angle * DegreesToRadians;
    // The lengths 9 and 2 differ on purpose, since only the angle counts: 22 degrees is inside the
    // limit of 22.5 and 23 is outside.
    EXPECT_EQ(Utils::SwipedInThisDirection({std::cos(radians) * 9, std::sin(radians) * 9}, {2, 0}),
              std::abs(angle) < 22.5f);
  }
}

TEST_F(UtilsTest, PointsKeepTheirDistance) {
  const auto points = Utils::GeneratePoissonDistribution(1, 10, 10, 20);
  EXPECT_EQ(points.size(), 20u);
  // A thousand points cannot keep a distance of 1 in an area of 73, so the generator has to stop
  // by itself when there is no more room.
  const auto full = Utils::GeneratePoissonDistribution(1, 10, 7.3f, 1000);
  EXPECT_GT(full.size(), 40u);
  for (size_t i = 0; i < full.size(); ++i) {
    EXPECT_TRUE(full[i].x >= 0 && full[i].x < 10 && full[i].y >= 0 && full[i].y < 7.3f);
    for (size_t j = 0; j < i; ++j) EXPECT_GE(Distance(full[i], full[j]), 1);
  }
}

TEST_F(UtilsTest, PolygonsAreCutIntoTheirTriangles) {
  const std::vector<Vector2> square{{0, 0}, {0, 1}, {1, 1}, {1, 0}};  // clockwise
  const std::vector<Vector2> arrow{{0, 0}, {2, 1}, {0, 2}, {1, 1}};   // with a notch
  for (auto& polygon : {square, arrow}) {
    const auto triangles = EarClip::Triangulate(polygon);
    // The result has three places for each corner of the polygon, 4 * 3 = 12, but two triangles
    // fill only six. The rest stay 0.
    ASSERT_EQ(triangles.size(), 12u);
    EXPECT_EQ(std::vector(triangles.begin() + 6, triangles.end()), std::vector<int>(6));
    float area = 0;
    for (int i = 0; i < 6; i += 3) {
      const Vector2 corners[] = {polygon[triangles[i]], polygon[triangles[i + 1]], polygon[triangles[i + 2]]};
      EXPECT_GT(EarClip::Area(corners), 0);
      area += EarClip::Area(corners);
    }
    // The pieces come out with a positive area whichever way the polygon winds. Their sum matches
    // the whole, so none overlap and none covers the notch.
    EXPECT_FLOAT_EQ(area, std::abs(EarClip::Area(polygon)));
  }
  const std::vector<Vector2> crossed{{0, 0}, {1, 1}, {1, 0}, {0, 1}, {0, 0}};
  EXPECT_EQ(EarClip::Triangulate(crossed).size(), 15u);  // gives up instead of looping for ever
}

TEST_F(UtilsTest, NetworkedObjectsAreNumberedByPlace) {
  class Marker : public Component {};
  for (Vector3 place : {Vector3{1, 0, 2}, {0, 5, 2}, {9, 9, 1}, {0, 0, 2}}) {
    SceneObject& object = SceneObject::Create("marker");
    object.Add<Marker>();
    object.GetTransform().SetPosition(place);
  }
  std::vector<Vector3> order;
  for (Marker* marker : Utils::SpatialSort<Marker>()) order.push_back(marker->GetTransform().Position());
  // Only the place decides, not the order of creation: z first, then y, then x.
  EXPECT_EQ(order, (std::vector<Vector3>{{9, 9, 1}, {0, 0, 2}, {1, 0, 2}, {0, 5, 2}}));
}
