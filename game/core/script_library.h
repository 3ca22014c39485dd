// Base of all settings libraries: a data asset of which each game has one instance, loaded by its name at first use and
// kept. T is the library class itself and tells its path as `static constexpr const char* LibraryName`.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/content/assets.h"
#include "engine/object/app.h"

template <class T>
class ScriptLibrary : public Asset {
 public:
  // Returns null while the content lacks it; each further call tries again.
  static Ref<T> Instance() {
    if (!*_instance) *_instance = App::Current().Part<Assets>().template Load<T>(T::LibraryName);
    return *_instance;
  }
  static void Load() { Instance(); }

  // For tools that turn a library's named values into constants.
  virtual std::vector<std::string> GetStringValues() const { return {}; }
  virtual int GetHashValue(std::string_view) const { return -1; }
  virtual std::string GetTemplate() const { return ""; }

 private:
  static inline PerApp<Ref<T>> _instance;
};
