#include "engine/device/format.h"

TEST(Format, FillsPlaceholders) {
  const Moment christmas{1798205105};  // 2026-12-25 13:25:05
  struct {
    const char* format;
    std::vector<FormatArgument> arguments;
    const char* text;
  } cases[] = {
      {"{0} of {1}", {3, "ten"}, "3 of ten"},
      {"{1}{0}{1}", {1, 2}, "212"},
      {"{{{0}}}", {7}, "{7}"},
      {"{0} {1} {2} {3}", {3.0, 0.1f, 0.1, 100000.0}, "3 0.1 0.1 100000"},
      {"{0:0}:{1:00}", {12, 5}, "12:05"},
      {"{0:0.0} {1:0.0} {2:0.0}", {2, 0.25, -0.04}, "2.0 0.3 0.0"},
      {"{0:0} {1:0} {2:0}", {2.5, 3.5, -2.5}, "3 4 -3"},
      {"{0:#,##0} {1:0.##} {2:#.#}", {1234567, 1.5, 0.5}, "1,234,567 1.5 .5"},
      {"{0:D3} {1:F1} {2:N0}", {7, 2.25, 1234}, "007 2.3 1,234"},
      {"{0,4}|{0,-4}|{1,4}", {42, "äöü"}, "  42|42  | äöü"},
      {"{0:H:mm ddd-dd-MMM}", {christmas}, "13:25 Fri-25-Dec"},
  };
  for (auto& [format, arguments, text] : cases) EXPECT_EQ(FormatText(format, arguments), text) << format;
}

TEST(Format, UsesTheGivenDecimalPoint) {
  const std::vector<FormatArgument> numbers{1.5, 0.25f, 1234567.5, 2};
  EXPECT_EQ(FormatText("{0} {1:0.0#} {2:N1} {3}.", numbers, ","), "1,5 0,25 1.234.567,5 2.");
}

TEST(Format, RejectsBadBracesAndMissingArguments) {
  const std::vector<FormatArgument> one{1};
  for (const char* format : {"{1}", "{", "}", "{0", "{}", "{x}", "{0;}", "{-1}"}) {
    EXPECT_THROW(FormatText(format, one), FormatError) << format;
  }
  EXPECT_EQ(FormatText("{0:99999999999D}{0:D99999999}", one).size(), 13u + 64u);
  EXPECT_EQ(FormatText("{0,-2147483648}", one).size(), 64u);
}
