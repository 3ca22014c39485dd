#include "game/arena/decor/rain.h"

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/render/camera.h"
#include "engine/render/graphics.h"
#include "engine/render/particle_system.h"
#include "game/effects/audio_manager.h"

REGISTER_TYPE(Rain)

void Rain::Describe(Description& d) {
  FIELDS(d, Rain, _rain, _weatherIntensity, _rainStrength);
  d.ForShow();
}

void Rain::OnLateFrame() {
  const float cycle = _weatherIntensity.LastTime();
  const float intensity = _weatherIntensity.Evaluate(cycle > 0 ? Repeat(GetApp().clock.Now(), cycle) : 0);
  auto& graphics = GetApp().Part<Graphics>();
  graphics.SetGlobal(ValueIdOf("_RainIntensity"), intensity);
  if (auto audio = AudioManager::Instance()) audio->UpdateRain(intensity);
  _rain->rate = Lerp(_rainStrength.x, _rainStrength.y, intensity);
  if (const Camera* camera = graphics.MainCamera())
    _rain->GetTransform().SetPosition(camera->GetTransform().Position());
}

void Rain::OnDisable() {
  GetApp().Part<Graphics>().SetGlobal(ValueIdOf("_RainIntensity"), 0.0f);
  if (auto audio = AudioManager::Instance()) audio->UpdateRain(0);
}
