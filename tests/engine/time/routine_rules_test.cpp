// The compiler destroys the captures of a lambda inside a co_await expression twice. Only a crash would show this, so
// this test searches all code for such lambdas.
#include <filesystem>
#include <fstream>
#include <sstream>

namespace {

bool CopiesNothing(std::string captures) {
  captures.erase(std::remove(captures.begin(), captures.end(), ' '), captures.end());
  std::stringstream list(captures);
  for (std::string capture; std::getline(list, capture, ',');) {
    if (capture != "this" && capture[0] != '&') return false;
  }
  return true;
}

bool HasTrap(const std::string& awaited) {
  for (size_t open = awaited.find('['); open != std::string::npos; open = awaited.find('[', open + 1)) {
    const size_t close = awaited.find(']', open);
    const size_t next = awaited.find_first_not_of(" \n", close + 1);
    const bool isIndex = open > 0 && (std::isalnum(awaited[open - 1]) || awaited[open - 1] == '_');
    if (close == std::string::npos || next == std::string::npos || isIndex) continue;
    const bool isLambda = awaited[next] == '(' || awaited[next] == '{';
    if (isLambda && !CopiesNothing(awaited.substr(open + 1, close - open - 1))) return true;
  }
  return false;
}

// The number of the first line with such a lambda, or 0.
long FindTrap(const std::string& code) {
  for (size_t at = code.find("co_await "); at != std::string::npos; at = code.find("co_await ", at + 1)) {
    if (HasTrap(code.substr(at, code.find(';', at) - at))) {
      return 1 + std::count(code.begin(), code.begin() + static_cast<ptrdiff_t>(at), '\n');
    }
  }
  return 0;
}

}  // namespace

TEST(RoutineRules, NoLambdaInAnAwaitCapturesByCopy) {
  EXPECT_EQ(FindTrap("co_await NextFrame();\nco_await Play(\n    [car, &x](int i) { Go(); });"), 2);
  EXPECT_EQ(FindTrap("co_await Play({1, 2}, [=] { Go(); });"), 1);
  EXPECT_EQ(FindTrap("co_await Play(list[i](), [this, &x] { Go(); }); Play([car] {});"), 0);

  for (const char* folder : {"engine", "game", "server", "apps", "tests"}) {
    if (!std::filesystem::exists(folder)) continue;
    for (auto& file : std::filesystem::recursive_directory_iterator(folder)) {
      if (!file.is_regular_file() || file.path().filename() == "routine_rules_test.cpp") continue;
      std::stringstream code;
      code << std::ifstream(file.path()).rdbuf();
      const long line = FindTrap(code.str());
      EXPECT_EQ(line, 0) << file.path().string() << ":" << line << ": name this lambda before the co_await";
    }
  }
}
