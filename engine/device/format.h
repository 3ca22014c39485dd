// Text formatting with placeholders: "{0} of {1}", "{0:0.0} s", "{0:0}:{1:00}", "{0:H:mm ddd-dd-MMM}".
//
// Numbers: 0 is a digit, # a digit if there is one, with a point before decimals and commas between thousands; or D2,
// F1, N0 with the number of digits or decimals. Without a pattern 3.0 is "3".
// Moments: H, HH, mm, ss, d, dd, ddd, M, MM, MMM, yy, yyyy. Other characters are copied.
// "{0,5}" pads to five characters, and doubled braces give a single one.
// Patterns always have a point before decimals; the text gets that of the player's language (Texts::DecimalPoint).
#pragma once

#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <variant>

// A point in time: seconds since 1970 as read from some clock.
struct Moment {
  double seconds = 0;
};

class FormatArgument {
 public:
  template <class T>
  requires(std::is_integral_v<T>) FormatArgument(T number) : _data(static_cast<int64_t>(number)) {}
  FormatArgument(float number) : _data(number) {}
  FormatArgument(double number) : _data(number) {}
  FormatArgument(const char* text) : _data(std::string(text)) {}
  FormatArgument(std::string text) : _data(std::move(text)) {}
  FormatArgument(Moment moment) : _data(moment) {}

  std::string Written(std::string_view pattern, std::string_view decimalPoint = ".") const;

 private:
  std::variant<int64_t, float, double, std::string, Moment> _data;
};

// Thrown for an unmatched brace or a placeholder without an argument.
class FormatError : public std::runtime_error {
 public:
  using std::runtime_error::runtime_error;
};

std::string FormatText(std::string_view format, std::span<const FormatArgument> arguments,
                       std::string_view decimalPoint = ".");
