// Loads what will be needed later, piece by piece in the time that frames leave over, so that nobody waits for it then.
// A part of App. The rules cannot see whether something was loaded ahead; so it may go as fast as the machine allows.
#pragma once

#include <set>
#include <string>
#include <vector>

class App;
class Value;

class ReadAhead {
 public:
  explicit ReadAhead(App& app) : _app(app) {}

  // An asset or a scene by its path, with all that it names, directly or through others. The first asked for comes
  // first.
  void Add(const std::string& path);
  // One piece at least, and more while less than these seconds have passed. Whoever runs frames in real time calls it
  // between them; elsewhere things are loaded at their first use.
  void Work(double seconds);
  bool IsDone() const { return _open.empty(); }

 private:
  struct File {
    std::string path;
    bool isScene = false, isNext = false;  // all that it names was loaded
  };
  void AddNames(const Value& value);
  void Advance();

  App& _app;
  std::vector<File> _open;       // the last one is next
  std::set<std::string> _known;  // and whatever else looked like a path
};
