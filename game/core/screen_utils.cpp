#include "game/core/screen_utils.h"

#include "engine/object/app.h"
#include "engine/render/screen.h"

float ScreenUtils::GetRealDpi() {
  const float dpi = App::Current().Part<Screen>().Dpi();
  return dpi > 0 ? dpi * 0.7f : dpi;
}
