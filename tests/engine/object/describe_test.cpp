#include "engine/object/describe.h"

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

}  // namespace

TEST(Describe, FindsOverriddenCallsAlsoWhenTheyAreInheritedOrPrivate) {
  const uint32_t skirt = static_cast<uint32_t>(Call::Frame) | static_cast<uint32_t>(Call::Pause);
  EXPECT_EQ(OverriddenCalls<Quiet>(), 0u);
  EXPECT_EQ(OverriddenCalls<Skirt>(), skirt);
  EXPECT_EQ(OverriddenCalls<Longer>(), skirt | static_cast<uint32_t>(Call::Step));
}
