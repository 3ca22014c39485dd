#include "game/profile/services/share_sheet.h"

#include <filesystem>

#include "engine/device/device.h"
#include "engine/object/app.h"
#include "engine/render/texture.h"
#include "game/core/string_library.h"
#include "game/profile/services/service_card.h"

void ShareSheet::Show(const std::string& text, const std::string& file, Callback<bool> onDone) {
  Referable* asker = onDone.Target();
  auto tellWhere = [asker, text, file, onDone](bool isGood) {
    const Callback<> closed(asker, [onDone] { onDone(true); });
    const std::string told = file.empty() ? text : StringLibrary::FormatString("picture_saved_where", file);
    const std::string title = StringLibrary::GetString(file.empty() ? "share" : "picture_saved");
    if (!isGood || !ServiceCard::Show(title, told, 0, closed)) onDone(isGood);
  };
  App::Current().Part<Device>().Share(text, file, {asker, tellWhere});
}

void ShareSheet::Show(const std::string& text, const Picture& picture, const std::string& name, Callback<bool> onDone) {
  const std::string& own = App::Current().Settings().preferences;
  const std::filesystem::path folder =
      own.empty() ? std::filesystem::temp_directory_path() : std::filesystem::path(own);
  const std::string file = folder / (name + ".png");
  picture.SavePng(file) ? Show(text, file, std::move(onDone)) : onDone(false);
}
