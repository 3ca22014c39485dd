#include "game/profile/services/share_sheet.h"

#include "engine/device/device.h"
#include "engine/object/app.h"
#include "game/core/string_library.h"
#include "game/profile/services/service_card.h"

void ShareSheet::Show(const std::string& text, const std::string& file, Callback<bool> onDone) {
  Device& device = App::Current().Part<Device>();
  const std::string told = file.empty() ? text : StringLibrary::FormatString("share_file", file);
  const auto closed = Callback<>(onDone.Target(), [onDone] { onDone(true); });
  if (device.CanShare() || !ServiceCard::Show(StringLibrary::GetString("share"), told, 0, closed)) {
    device.Share(text, file, onDone);
  }
}
