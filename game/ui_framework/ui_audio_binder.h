// The sounds of a scene's objects: which group of sounds belongs to which.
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

  // By the binder that was made last; empty without any.
  static std::string GetAudioFileName(const SceneObject* sceneObject);
  const Definition* FindByKey(const SceneObject* sceneObject) const;  // none when there is no entry
  const std::vector<Definition>& Definitions() const { return _definitions; }
  UIRootBinding* RootBinding();  // the scene's

  void OnCreate() override;

 private:
  std::string _defaultSound = "UIClick";
  Ref<UIRootBinding> _rootBinding;
  std::vector<Definition> _definitions;
};
