// The names of bots.
#include "game/match/name_list.h"

#include <set>

#include "tests/support/app_test.h"

namespace {
class Names : public AppTest {
 protected:
  Names()
      : AppTest({{"Libraries/names.de-DE.json", R"({ "type": "LocalisedNameList", "_names": ["A", "B", "C"] })"}}) {}
};
}  // namespace

TEST_F(Names, AreAllUsedBeforeAnyIsRepeated) {
  App::Scope scope(app);
  app.Part<Device>().SetLanguage(DeviceLanguage::German);
  NameList names;
  for (int deal = 0; deal < 3; ++deal) {
    std::set<std::string> dealt;
    for (int i = 0; i < 3; ++i) dealt.insert(names.GetNextRandomName());
    EXPECT_EQ(dealt, (std::set<std::string>{"A", "B", "C"}));
  }
  names.SetLanguage("xx");
  EXPECT_GT(names.GetNextRandomName().size(), 1u) << "English names";
}
