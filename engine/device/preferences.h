// What a game keeps on its device between runs: numbers and texts by key. A part of App.
//
// All keys stand in one file that is replaced whole, so what was set together arrives together or not at all. Should a
// single sign of it change later, the file before it takes its place. What cannot be read is never written over.
// Without a folder for it (App::Options::preferences) they live in memory; so do those of a second game that runs
// beside the first.
#pragma once

#include <string>
#include <string_view>

#include "engine/object/value.h"

class App;

class Preferences {
 public:
  explicit Preferences(App& app);
  ~Preferences();
  Preferences(const Preferences&) = delete;

  // What the player has to be told.
  enum class Trouble {
    None,
    SecondGame,  // another one writes here
    Unreadable,  // what is there is not touched
    Damaged,     // what was there is set aside, and everything begins anew
    Unwritable   // until there is room again
  };
  Trouble GetTrouble() const { return _trouble; }
  bool KeepsNothing() const { return _trouble != Trouble::None && _trouble != Trouble::Damaged; }  // of this run
  bool IsOfSecondGame() const { return _trouble == Trouble::SecondGame; }

  bool Has(std::string_view key) const { return _entries.Has(key); }
  // The other value when there is no such key, or when it holds the other kind.
  int64_t GetInt(std::string_view key, int64_t otherwise = 0) const;
  std::string GetText(std::string_view key, const std::string& otherwise = "") const;

  void SetInt(std::string_view key, int64_t value);
  void SetText(std::string_view key, std::string value);
  void Clear();  // as on a device on which no game has run yet
  // To the device. False, with an error line, when it could not be written; the file then holds what it held before.
  bool Flush();

 private:
  bool Lock(const std::string& folder);
  enum class Condition { Whole, Changed, Broken, Missing };
  Condition Read(const std::string& path);
  Condition ReadText(const std::string& text);
  void KeepNothing(Trouble trouble);
  void Set(std::string_view key, Value value);

  App& _app;
  std::string _file;  // empty: in memory
  int _lock = -1;     // a file that is held while this game may write
  std::string _seen;  // the file's checksum when this game last read or wrote it
  Trouble _trouble = Trouble::None;
  Table _entries;
  bool _changed = false;
};
