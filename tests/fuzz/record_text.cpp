// Any text must either be rejected, or survive a round trip: reading, writing and reading again.
#include "engine/object/record_text.h"

#include <cstdlib>

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  Value value;
  try {
    value = ValueFromText({reinterpret_cast<const char*>(data), size});
  } catch (const ValueError&) {
    return 0;
  }
  const std::string text = ToText(value);
  if (ToText(ValueFromText(text)) != text) std::abort();
  return 0;
}
