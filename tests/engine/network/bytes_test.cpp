#include "engine/network/bytes.h"

#include <gtest/gtest.h>

#include <limits>
#include <random>

namespace {

Bytes Encoded(const Value& value) {
  ByteWriter writer;
  writer.WriteValue(value);
  return writer.Written();
}

// ReadValue and SkipValue must refuse the same.
std::optional<Value> Decoded(std::span<const uint8_t> bytes) {
  std::optional<Value> value;
  try {
    ByteReader reader(bytes);
    value = reader.ReadValue();
    reader.ExpectEnd();
  } catch (const ValueError&) {
    value.reset();
  }
  bool skipped = true;
  try {
    ByteReader reader(bytes);
    reader.SkipValue();
    reader.ExpectEnd();
  } catch (const ValueError&) {
    skipped = false;
  }
  EXPECT_EQ(value.has_value(), skipped);
  return value;
}

Value Nested(int levels) { return levels == 0 ? Value(1) : Value(Value::Array{Nested(levels - 1)}); }

const std::vector<Value>& EveryKind() {
  static const std::vector<Value> values{
      {},
      true,
      uint8_t{200},
      int16_t{-3},
      int32_t{-70000},
      int64_t{1} << 60,
      0.1f,
      4294967.295,
      "Grüße",
      Vector2{1, 2},
      Vector3{1, 2, 3},
      Quaternion::Identity,
      Colour::White,
      Value::Array{1, "two", Value::Array{}},
      Table{{"map", "castle"}, {uint8_t{7}, Table{{uint8_t{0}, 1.5f}}}},
  };
  return values;
}

TEST(Bytes, EveryKindOfValueComesBackAsItself) {
  for (const Value& value : EveryKind()) {
    EXPECT_EQ(Decoded(Encoded(value)), value) << value.KindName();
  }
}

TEST(Bytes, UnsendableValuesAreRefusedBySender) {
  Referable thing;
  const float infinite = std::numeric_limits<float>::infinity();
  Table large;
  for (int i = 0; i <= static_cast<int>(MaxTableEntries); ++i) large.Set(std::to_string(i), i);
  for (const Value& value : {Value(&thing), Value(infinite), Value(std::nan("")), Value(Vector3{0, infinite, 0}),
                             Value(Quaternion{1e30f, 1e30f, 0, 0}), Value(Quaternion{0, 0, 0, 0}),
                             Value(Table{{"deep", infinite}}), Nested(5), Value(large)}) {
    EXPECT_THROW(Encoded(value), ValueError) << value.KindName();
  }
  EXPECT_EQ(Decoded(Encoded(Nested(4))), Nested(4));
}

TEST(Bytes, FaultyMessagesAreRefusedByReceiver) {
  const struct {
    const char* what;
    Bytes bytes;
  } cases[] = {
      {"nothing at all", {}},
      {"unknown kind", {16}},
      {"reference", {15, 0, 0, 0, 0}},
      {"truth value of 2", {1, 2}},
      {"infinite float", {6, 0, 0, 0x80, 0x7f}},
      {"colour with a part that is no number", {12, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0xc0, 0x7f}},
      {"rotation of the length 2", {11, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0x40}},
      {"text longer than the message", {8, 5, 'a', 'b'}},
      {"array of a million elements", {13, 0xc0, 0x84, 0x3d, 0}},
      {"endless count", {13, 0xff, 0xff, 0xff, 0xff, 0xff, 0xff}},
      {"five levels", {13, 1, 13, 1, 13, 1, 13, 1, 13, 1, 0}},
      {"bytes left over", {0, 0}},
  };
  for (auto& [what, bytes] : cases) EXPECT_FALSE(Decoded(bytes)) << what;
}

TEST(Bytes, CutOffAndScrambledMessagesNeverGetThrough) {
  std::mt19937 random(7);
  for (const Value& value : EveryKind()) {
    const Bytes whole = Encoded(value);
    for (size_t length = 0; length < whole.size(); ++length) {
      EXPECT_FALSE(Decoded(std::span(whole).first(length))) << value.KindName() << " of " << length << " bytes";
    }
    for (int i = 0; i < 200; ++i) {
      Bytes scrambled = whole;
      scrambled[random() % scrambled.size()] = static_cast<uint8_t>(random());
      Decoded(scrambled);
    }
  }
}

}  // namespace
