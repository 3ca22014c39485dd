#include "game/effects/performance_analyser.h"

#include "engine/device/device.h"
#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/render/graphics.h"
#include "engine/render/screen.h"
#include "game/effects/blob_shadows.h"

REGISTER_TYPE(PerformanceAnalyser)

namespace {

PerApp<bool> _hasInit;
PerApp<int> _cachedLevel(-1);

void Apply(int quality, int frameRate) {
  App& app = App::Current();
  app.Part<Graphics>().SetQuality(quality);
  app.Part<Screen>().SetFrameRate(frameRate);
}

}  // namespace

void PerformanceAnalyser::Init() {
  if (*_hasInit) return;
  _hasInit = true;
  SceneObject& object = SceneObject::Create("PerformanceAnalyser");
  MakePersistent(object);
  object.Add<PerformanceAnalyser>();
}

int PerformanceAnalyser::GetMaxLevel() {
  if (*_cachedLevel >= 0) return *_cachedLevel;
  App& app = App::Current();
  const DeviceFigures& device = app.Part<Device>().Figures();
  auto text = [](int number) { return std::to_string(number); };
  app.log.Info("TextureMemory " + text(device.graphicsMemory) + ", ShaderLevel " + text(device.shaderLevel) +
               ", SystemMemory " + text(device.systemMemory) + ", maxTextureSize " + text(device.largestTexture) +
               ", mhz " + text(device.megahertz) + ", cores " + text(device.processors));
  _cachedLevel = device.shaderLevel > 2 && device.systemMemory >= 1000 && device.processors >= 3;
  return *_cachedLevel;
}

void PerformanceAnalyser::SetQualityLevel() { Apply(GetMaxLevel(), 60); }

void PerformanceAnalyser::ToggleBatterySave(bool isOn) {
  const bool isCapable = GetMaxLevel() > 0;
  Apply(isCapable && !isOn, isOn ? 30 : 60);
  if (isCapable) RenderBlobShadows::Toggle(isOn);
}
