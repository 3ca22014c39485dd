// Preloads assets in small pieces, in the time left between frames, so that their first use causes no hitch. A part of
// App. Game rules cannot notice whether something was preloaded, so the speed may depend on the machine.
#pragma once

#include <set>
#include <string>
#include <vector>

class App;
class Value;

class ReadAhead {
 public:
  explicit ReadAhead(App& app) : _app(app) {}

  // Adds an asset or a scene, and everything that it refers to, directly or indirectly. First in, first out.
  void Add(const std::string& path);
  // Loads at least one piece, and more until the time is over. Programs that run in real time call it between frames;
  // in others, assets are loaded at their first use.
  void Work(double seconds);
  bool IsDone() const { return _open.empty(); }

 private:
  struct File {
    std::string path;
    bool isScene = false, isNext = false;  // isNext: all its references are loaded
  };
  void AddNames(const Value& value);
  void Advance();

  App& _app;
  std::vector<File> _open;       // the last one is next
  std::set<std::string> _known;  // including texts that only look like a path
};
