#include "game/effects/highlight_capture.h"

#include <algorithm>

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/render/graphics.h"
#include "engine/render/screen.h"

REGISTER_TYPE(HighlightCapture)

void HighlightCapture::Describe(Description& d) { FIELDS(d, HighlightCapture, _width, _height, _logo); }

void HighlightCapture::CaptureHighlight() { Start(Capture()); }

Routine HighlightCapture::Capture() {
  co_await EndOfFrame();
  const Screen& screen = GetApp().Part<Screen>();
  const float scale = std::max(static_cast<float>(_width) / static_cast<float>(screen.Width()),
                               static_cast<float>(_height) / static_cast<float>(screen.Height()));
  const int wide = std::max(static_cast<int>(std::lround(scale * static_cast<float>(screen.Width()))), _width);
  const int high = std::max(static_cast<int>(std::lround(scale * static_cast<float>(screen.Height()))), _height);
  const Picture frame = GetApp().Part<Graphics>().ReadFrame(wide, high);
  if (frame.pixels.empty()) co_return;
  Picture still = frame.Part((wide - _width) / 2, (high - _height) / 2, _width, _height);  // the centre
  if (_logo) still.Draw(_logo->Pixels(), _width - _logo->Width(), 0);
  _still.SetPixels(std::move(still));
}
