#include "engine/object/event.h"

#include "engine/object/app.h"

namespace {

struct Gate : Referable {
  Gate(std::string name, std::string& heard) : name(std::move(name)), heard(&heard) {}
  void Open(int by) { *heard += name + std::to_string(by) + " "; }
  std::string name;
  std::string* heard;
};

TEST(Event, MayChangeWhileItRuns) {
  App app;
  std::string heard;
  Gate first("first", heard), next("next", heard), late("late", heard);
  auto doomed = std::make_unique<Gate>("doomed", heard);
  Event<int> event;
  Callback<int> once;
  once = Callback<int>(&first, [&](int) {
    heard += "once ";
    event.Remove(once);
    event.Remove(&next, &Gate::Open);
    event.Add(&late, &Gate::Open);
    doomed.reset();
    throw std::runtime_error("in the middle");
  });
  event.Add(&first, &Gate::Open);
  event.Add(once);
  event.Add(&next, &Gate::Open);
  event.Add(doomed.get(), &Gate::Open);

  event(1);
  EXPECT_EQ(heard, "first1 once next1 ");
  EXPECT_TRUE(app.log.Expect(Log::Level::Exception, "event: in the middle"));
  EXPECT_EQ(app.log.Lines().back().about, "Gate");

  heard.clear();
  event(2);
  EXPECT_EQ(heard, "first2 late2 ");
}

TEST(Event, RemovesOneOccurrenceAtATime) {
  std::string heard;
  Gate a("a", heard), b("b", heard);
  Event<int> event;
  event(0);
  event.Add(&a, &Gate::Open);
  event.Add(&b, &Gate::Open);
  event.Add(&a, &Gate::Open);
  event.Remove(&a, &Gate::Open);  // removes the last one added
  event(1);
  event.Set({&b, &Gate::Open});
  event(2);
  event.Set(nullptr);
  event(3);
  EXPECT_EQ(heard, "a1 b1 b2 ");
  EXPECT_TRUE(event.IsEmpty());
}

TEST(Event, ConvertsItsArguments) {
  struct Sign : Referable {
    void Show(const std::string& text) const { *shown += text; }
    std::string* shown;
  };
  std::string shown;
  Sign sign;
  sign.shown = &shown;
  Event<std::string> event;
  event.Add(&sign, &Sign::Show);
  event("open");
  event.Remove(&sign, &Sign::Show);
  event("closed");
  EXPECT_EQ(shown, "open");
}

TEST(Callback, IsEqualByTargetAndOperation) {
  std::string heard;
  Gate a("a", heard), b("b", heard);
  auto shout = [](int) {};
  const Callback<int> open(&a, &Gate::Open), lambda(&a, shout);
  EXPECT_EQ(open, Callback<int>(&a, &Gate::Open));
  EXPECT_NE(open, Callback<int>(&b, &Gate::Open));
  EXPECT_NE(open, Callback<int>());
  EXPECT_EQ(lambda, Callback<int>(lambda));
  EXPECT_NE(lambda, Callback<int>(&a, shout));
}

}  // namespace
