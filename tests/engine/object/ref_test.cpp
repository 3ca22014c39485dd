#include "engine/object/ref.h"

#include <unordered_set>

#include "engine/object/event.h"

namespace {

struct ISteer {
  virtual ~ISteer() = default;
};
struct Driver : Referable {
  int skill = 1;
};
struct Bot : ISteer, Driver {};

TEST(Ref, BecomesNullWhenItsTargetIsGone) {
  auto bot = std::make_unique<Bot>();
  Ref<Driver> ref = *bot;
  Ref<ISteer> steering = ref.Get() ? Ref<ISteer>(bot.get()) : nullptr;
  const Ref<Driver> copy = ref;
  EXPECT_EQ(ref->skill, 1);
  EXPECT_EQ(bot->ReferenceCount(), 3);

  bot->BecomeGone();  // while its memory still exists
  EXPECT_FALSE(ref);
  EXPECT_FALSE(steering);
  EXPECT_EQ(ref, nullptr);
  EXPECT_EQ(ref, copy);  // still the same object
  EXPECT_NE(ref, Ref<Driver>());
  EXPECT_EQ(Ref<Referable>(ref), Ref<Referable>(copy));
  EXPECT_NE(Ref<Referable>(ref), Ref<Referable>());
  EXPECT_FALSE(Ref<Driver>(*bot));
  EXPECT_THROW(ref->skill = 2, GoneError);
}

TEST(Ref, ANewObjectAtTheSameAddressIsAnother) {
  alignas(Driver) std::byte place[sizeof(Driver)];
  auto* first = new (place) Driver;
  Ref<Driver> old = *first;
  first->~Driver();
  auto* second = new (place) Driver;
  EXPECT_FALSE(old);
  EXPECT_NE(old, Ref<Driver>(*second));
  EXPECT_EQ((std::unordered_set<Ref<Driver>>{old, *second, *second}.size()), 2u);
  second->~Driver();
}

TEST(Ref, RejectsTargetsThatAreNotReferable) {
  struct Plain : ISteer {
  } plain;
  EXPECT_THROW(Ref<ISteer>{plain}, std::logic_error);
  EXPECT_THROW(Callback<>(&plain, [] {}), std::logic_error);
}

TEST(Ref, ACopyOfTheTargetIsAnotherObject) {
  Driver driver;
  const Ref<Driver> ref = driver;
  Driver copy = driver;
  EXPECT_NE(ref, &copy);
  driver = copy;
  EXPECT_EQ(ref, &driver);
}

}  // namespace
