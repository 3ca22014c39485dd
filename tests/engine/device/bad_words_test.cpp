#include "engine/device/bad_words.h"

#include "engine/object/app.h"

TEST(BadWords, SpareHarmlessNamesThatContainThem) {
  App app;
  for (const char* name : {"Asuka", "Tsukasa", "Matsushita", "Ignazio", "Nazim", "Reputation", "Scunthorpe", "Ärger"}) {
    EXPECT_FALSE(BadWords::IsIn(name, app)) << name;
  }
  for (const char* name : {"nazi", "xX_Nazi_Xx", "Suka88", "the shit", "BullShitter", "motherfucker"}) {
    EXPECT_TRUE(BadWords::IsIn(name, app)) << name;
  }
}
