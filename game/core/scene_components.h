// Small components by which scenes arrange themselves and react to the platform.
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

// Gives the layer of its object to all below it, for children have none of their own accord.
class LayerForAll : public Component {
 public:
  static void Describe(Description& d);
  void OnCreate() override;
};

// Makes one lasting copy of each template, however many instantiators list it and however often their scenes load.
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

// Tells whether something covers the menu.
namespace MetaNotInModal {
void Init();
bool AreWeInModal();
}  // namespace MetaNotInModal

class QuitOnEscapeOrBack : public Component {
 public:
  void OnFrame() override;
};

// Names a platform, for whoever asks.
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

// A named number for whoever finds the object.
class ObjectContext : public Component {
 public:
  static void Describe(Description& d);
  std::string key;
  float value = 0;
};

// The cues that pressure steering asks for; no device of ours can give them.
namespace VibrateUtils {
inline void ImpactLight() {}
inline void SelectionChange() {}
}  // namespace VibrateUtils
