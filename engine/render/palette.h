// Named colours, so that one model fits into every arena. Part of a level's data.
#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/math/colour.h"
#include "engine/object/field.h"

// Written as {"grass": "#7CCB5A", …}.
struct ColourTable {
  std::vector<std::pair<std::string, Colour>> entries;
};
template <>
struct FieldKind<ColourTable> {
  static bool Read(const Value& value, ColourTable& field, FieldReader& reader);
  static Value Write(const ColourTable& field);
};

class Palette : public Asset {
 public:
  static void Describe(Description& d);

  // Also searches the palettes that this one is based on. Null if none has the name.
  const Colour* Find(std::string_view name) const;
  void Set(std::string_view name, const Colour& colour);

 private:
  Ref<Palette> _base;
  ColourTable _colours;
};
