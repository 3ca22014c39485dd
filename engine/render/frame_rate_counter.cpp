#include "engine/render/frame_rate_counter.h"

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/render/graphics.h"
#include "engine/render/screen.h"

void FrameRateCounter::Describe(Description& d) { d.Field("font", &FrameRateCounter::_font); }
REGISTER_TYPE(FrameRateCounter)

void FrameRateCounter::OnLateFrame() {
  Count();
  Screen& screen = GetApp().Part<Screen>();
  const TextLook look{.alignment = TextAlignment::Right, .font = _font};
  if (!screen.CanDraw() || !_letters.Update(GetApp(), std::to_string(_rate), look)) return;
  const float size = static_cast<float>(std::min(screen.Width(), screen.Height())) / 30;
  const Vector3 corner{static_cast<float>(screen.Width()) - size / 2, static_cast<float>(screen.Height()) - size, 0};
  GetApp().Part<Graphics>().DrawOnScreen(_letters.mesh, &GetApp().Part<TextureAtlas>().Look(),
                                         Matrix4::TRS(corner, Quaternion::Identity, Vector3::One * size));
}

float FrameRateCounter::Milliseconds() const { return 1000 * GetApp().clock.UnscaledDelta(); }

void FrameRateCounter::Count() {
  ++_frames;
  const double now = GetApp().clock.RealNow(), passed = now - _since;
  if (passed < 1) return;
  _rate = static_cast<int>(std::lround(_frames / passed));
  _since = now;
  _frames = 0;
}
