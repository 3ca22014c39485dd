// Small components that scenes use to arrange objects and to adapt to the platform.
#pragma once

#include <vector>

#include "engine/content/template.h"
#include "engine/object/component.h"
#include "engine/object/enum.h"
#include "engine/object/scene_object.h"

class Camera;
class Description;

// Lines its children up along the x axis when a tool asks for it.
class SimpleWorldSpaceGrid : public Component {
 public:
  static void Describe(Description& d);
  void RefreshGrid();

 private:
  float _spacing = 4;
};

// Applies the layer of its object to all descendants, since children do not inherit it.
class LayerForAll : public Component {
 public:
  static void Describe(Description& d);
  void OnCreate() override;
};

// Creates one persistent instance of each template, no matter how many instantiators list it or how often scenes load.
class PersistentObjectInstantiator : public Component {
 public:
  static void Describe(Description& d);
  void OnStart() override;

 private:
  std::vector<Ref<Template>> _templates;
};

// Switches the cameras of the 3D world off while a screen covers them.
class DisableCameras : public Component {
 public:
  void OnEnable() override;
  void OnDisable() override;

 private:
  void Hide(Camera& camera);

  std::vector<std::pair<Ref<Camera>, bool>> _hidden;  // with the flag that each had
};

// Tells whether something covers the menu. Also true before Init, and without a menu.
namespace MetaNotInModal {
void Init();
bool AreWeInModal();
}  // namespace MetaNotInModal

class QuitOnEscapeOrBack : public Component {
 public:
  void OnFrame() override;
};

// Names a platform; other components read it.
class PlatformEnabler : public Component {
 public:
  static void Describe(Description& d);
  enum class Platform { iOS, Android, None };
  Platform CurrentPlatform() const { return _platform; }

 private:
  Platform _platform = Platform::iOS;
};
const EnumMembers& MembersOf(PlatformEnabler::Platform);

// A marker without behaviour.
class UnscaledTimeParticle : public Component {};

// A named number that other components can look up.
class ObjectContext : public Component {
 public:
  static void Describe(Description& d);
  std::string key;
  float value = 0;
};

// Haptic cues for pressure steering. No supported device has them.
namespace VibrateUtils {
inline void ImpactLight() {}
inline void SelectionChange() {}
}  // namespace VibrateUtils
