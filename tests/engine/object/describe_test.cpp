#include "engine/object/describe.h"

#include "engine/object/record_text.h"

namespace {

class Skirt : public Component {
 private:
  void OnFrame() override {}
  void OnPause(bool) override {}
};
class Longer : public Skirt {
 public:
  void OnStep() override {}
};
class Quiet : public Component {};

struct Tank {
  static void Describe(Description& d) { d.Settings<Tank>().Field("level", &Tank::level); }
  Setting<std::vector<int>> Sizes{"_sizes", {1, 2}};
  Override<float> Pressure{"_setsPressure", "_pressure", 3};
  uint64_t level = 0;
};

}  // namespace

TEST(Describe, FindsInheritedAndPrivateOverrides) {
  const uint32_t skirt = static_cast<uint32_t>(Call::Frame) | static_cast<uint32_t>(Call::Pause);
  EXPECT_EQ(OverriddenCalls<Quiet>(), 0u);
  EXPECT_EQ(OverriddenCalls<Skirt>(), skirt);
  EXPECT_EQ(OverriddenCalls<Longer>(), skirt | static_cast<uint32_t>(Call::Step));
}

TEST(Describe, FindsSettingsByTheirDeclaration) {
  Tank tank;
  EXPECT_EQ(ToText(tank), R"({"_sizes":[1,2],"_setsPressure":false,"_pressure":3,"level":0})");
  EXPECT_EQ(tank.Pressure.Or(7), 7);
  ASSERT_TRUE(FromText(R"({"_sizes": [5], "_setsPressure": true, "level": 4})", tank));
  EXPECT_EQ(tank.Sizes(), std::vector<int>{5});
  EXPECT_EQ(tank.Pressure.Or(7), 3);
  EXPECT_EQ(tank.level, 4);
}
