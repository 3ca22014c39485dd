// The bots' brains for each kind of match: the library "Libraries/AI-collection". The first entry is for the tutorial,
// the second for ordinary matches.
#pragma once

#include <vector>

#include "engine/content/template.h"
#include "game/core/script_library.h"

class Description;

class AICollection : public ScriptLibrary<AICollection> {
 public:
  static constexpr const char* LibraryName = "Libraries/AI-collection";
  static void Describe(Description& d);

  const std::vector<Ref<Template>>& AILibraries() const { return _aiLibraries; }  // each has an AILibrary

 private:
  std::vector<Ref<Template>> _aiLibraries;
};
