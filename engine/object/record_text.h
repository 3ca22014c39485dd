// Records as JSON text: members in the order of declaration, under their exact names.
#pragma once

#include <string>
#include <string_view>

#include "engine/object/describe.h"

// Numbers are read back exactly. References, NaN and infinity are written as null.
std::string ToText(const Value& value);
// Whole numbers become int64, others double. Comments are allowed. Throws a ValueError that names line and column when
// the text is not well formed.
Value ValueFromText(std::string_view text);

bool RecordFromText(const Description& description, void* record, std::string_view text);

template <Described T>
std::string ToText(const T& record) {
  return ToText(WriteRecord(DescriptionOf<T>(), &record));
}

// Members that are missing in the text, or do not fit, keep their values. Unknown ones are ignored; arrays are replaced
// as a whole. Returns false and changes nothing if the text is not a record.
template <Described T>
bool FromText(std::string_view text, T& record) {
  return RecordFromText(DescriptionOf<T>(), &record, text);
}
