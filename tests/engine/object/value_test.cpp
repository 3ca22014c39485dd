#include "engine/object/value.h"

namespace {

enum class Small : uint8_t { One = 1 };
class Thing : public Referable {};
class Other : public Referable {};

TEST(Value, CannotBeReadAsAnotherType) {
  EXPECT_EQ(Value(3).As<int32_t>(), 3);
  EXPECT_THROW(Value(3).As<int64_t>(), ValueError);
  EXPECT_THROW(Value(3).As<float>(), ValueError);
  EXPECT_THROW(Value(1.5f).As<double>(), ValueError);
  EXPECT_THROW(Value().As<std::string>(), ValueError);
  EXPECT_EQ(Value("text").As<std::string>(), "text");

  EXPECT_EQ(Value(Small::One).As<uint8_t>(), 1);
  EXPECT_EQ(Value(uint8_t{1}).As<Small>(), Small::One);
  EXPECT_THROW(Value(1).As<Small>(), ValueError);
}

TEST(Value, HoldsWeakReferences) {
  auto thing = std::make_unique<Thing>();
  Value value(thing.get());
  EXPECT_EQ(value.As<Ref<Thing>>().Get(), thing.get());
  EXPECT_THROW(value.As<Ref<Other>>(), ValueError);
  thing.reset();
  EXPECT_FALSE(value.As<Ref<Thing>>());
}

TEST(Table, KeepsItsOrderAndCopiesDeeply) {
  Table table{{"name", "Ann"}, {Small::One, 5}};
  Table copy = table;
  copy.Set("name", "Bob");
  copy.Merge({{7, true}, {uint8_t{1}, 6}});

  EXPECT_EQ(table.Get<std::string>("name"), "Ann");
  EXPECT_EQ(copy.Get<std::string>("name"), "Bob");
  EXPECT_EQ(copy.Get<int32_t>(Small::One), 6);
  EXPECT_EQ(copy.begin()->key, Table::Key("name"));
  EXPECT_EQ(copy.Count(), 3);
  EXPECT_THROW(copy.At("1"), ValueError);  // the text "1" is not the byte 1
  EXPECT_THROW(copy.Set(257, 0), ValueError);

  copy.Remove(7);
  EXPECT_EQ(copy, (Table{{1, 6}, {"name", "Bob"}}));
  EXPECT_NE(copy, table);
}

}  // namespace
