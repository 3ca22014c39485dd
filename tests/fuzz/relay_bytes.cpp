// Any bytes: reading a value must end, must not use more memory than their length justifies, and must consume as much
// as skipping it.
#include <cstdlib>

#include "engine/network/bytes.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  bool read = true, skipped = true;
  Value value;
  size_t left = 0;
  try {
    ByteReader reader({data, size});
    value = reader.ReadValue();
    left = reader.Left().size();
  } catch (const ValueError&) {
    read = false;
  }
  try {
    ByteReader reader({data, size});
    reader.SkipValue();
    if (read && reader.Left().size() != left) std::abort();
  } catch (const ValueError&) {
    skipped = false;
  }
  if (read != skipped) std::abort();
  if (!read) return 0;

  // The value must survive a round trip.
  ByteWriter writer;
  writer.WriteValue(value);
  ByteReader again(writer.Written());
  if (!(again.ReadValue() == value) || !again.AtEnd()) std::abort();
  return 0;
}
