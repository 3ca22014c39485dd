// The log of one App. It keeps its lines, so that tests can check them.
#pragma once

#include <exception>
#include <string>
#include <string_view>
#include <vector>

// The message of an exception.
std::string TextOf(const std::exception_ptr& error);

class Log {
 public:
  enum class Level { Info, Warning, Error, Exception };
  struct Line {
    Level level;
    std::string text;
    std::string about;  // name of the object concerned, or empty
    bool expected = false;
  };

  void Write(Level level, std::string text, std::string about = "");
  void Info(std::string text, std::string about = "") { Write(Level::Info, std::move(text), std::move(about)); }
  void Warning(std::string text, std::string about = "") { Write(Level::Warning, std::move(text), std::move(about)); }
  void Error(std::string text, std::string about = "") { Write(Level::Error, std::move(text), std::move(about)); }
  void Exception(std::string text, std::string about = "") {
    Write(Level::Exception, std::move(text), std::move(about));
  }
  void Exception(const std::exception_ptr& error, std::string about = "") {
    Write(Level::Exception, TextOf(error), std::move(about));
  }

  const std::vector<Line>& Lines() const { return _lines; }
  // Returns whether a line of this level contains the text, and marks all such lines as expected.
  bool Expect(Level level, std::string_view text);
  // Error and exception lines that are not marked as expected. A test with any of them fails.
  std::vector<Line> Unexpected() const;

  void SetEcho(bool on) { _echo = on; }  // also to the standard error output

 private:
  std::vector<Line> _lines;
  bool _echo = true;
};
