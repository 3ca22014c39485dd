// Key-value store for numbers and texts that a game keeps on its device between runs. A part of App.
//
// All keys are in one file, which is replaced atomically. If its checksum shows that it was damaged later, the previous
// version is used. A file that cannot be read is never overwritten. Without a folder (App::Options::preferences), the
// values stay in memory; so do those of a second game that runs at the same time.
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

  // A problem that the player has to know about.
  enum class Trouble {
    None,
    SecondGame,  // another game writes this file
    Unreadable,  // the file is left alone
    Damaged,     // the file was renamed, and the game starts without saved values
    Unwritable   // as long as writing fails, as on a full disk
  };
  Trouble GetTrouble() const { return _trouble; }
  bool KeepsNothing() const { return _trouble != Trouble::None && _trouble != Trouble::Damaged; }  // from this run
  bool IsOfSecondGame() const { return _trouble == Trouble::SecondGame; }

  bool Has(std::string_view key) const { return _entries.Has(key); }
  // Return `otherwise` if the key is missing or has a value of the other type.
  int64_t GetInt(std::string_view key, int64_t otherwise = 0) const;
  std::string GetText(std::string_view key, const std::string& otherwise = "") const;

  void SetInt(std::string_view key, int64_t value);
  void SetText(std::string_view key, std::string value);
  void Clear();  // as on a new device
  // Writes the file. If that fails, logs an error and returns false, and the file stays as it was.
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
  int _lock = -1;     // lock file, held while this game may write
  std::string _seen;  // the file's checksum when this game last read or wrote it
  Trouble _trouble = Trouble::None;
  Table _entries;
  bool _changed = false;
};
