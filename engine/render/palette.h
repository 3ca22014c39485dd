// Names for colours, so that one model fits into every arena. Belongs to a level's data.
#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/math/colour.h"
#include "engine/object/asset.h"

class Description;

// Written as {"grass": "#7CCB5A", …}.
struct ColourTable {
  std::vector<std::pair<std::string, Colour>> entries;
};

class Palette : public Asset {
 public:
  static void Describe(Description& d);

  // By name, here or in the palettes that this one builds upon, or written as "#RRGGBB". None when it is neither.
  const Colour* Find(std::string_view name) const;
  void Set(std::string name, const Colour& colour);

 private:
  Ref<Palette> _base;
  ColourTable _colours;
};
