// Maps the objects of a scene to their sound groups.
#pragma once

#include <string>
#include <vector>

#include "engine/object/component.h"

class Description;
class UIRootBinding;

class UIAudioBinder : public Component {
 public:
  static void Describe(Description& d);

  struct Definition {
    static void Describe(Description& d);
    Ref<SceneObject> key;
    std::string value;
  };

  // Asks the most recently created binder. Empty if there is none.
  static std::string GetAudioFileName(const SceneObject* sceneObject);
  const Definition* FindByKey(const SceneObject* sceneObject) const;  // null if there is no entry
  const std::vector<Definition>& Definitions() const { return _definitions; }
  UIRootBinding* RootBinding();  // the scene's

  void OnCreate() override;

 private:
  std::string _defaultSound = "UIClick";
  Ref<UIRootBinding> _rootBinding;
  std::vector<Definition> _definitions;
};
