// Creates a button for each of several objects that turns it on and off, to measure its cost.
#pragma once

#include <vector>

#include "engine/content/template.h"
#include "engine/object/scene_object.h"
#include "engine/ui/pointers.h"

class Description;

class TestFrameRate : public Component {
 public:
  static void Describe(Description& d);
  void OnStart() override;

 private:
  std::vector<Ref<SceneObject>> _disableObjects;
  Ref<Template> _buttonPrefab;
};

class ObjectSwitch : public Component, public ClickHandler {
 public:
  void OnClick(const Pointer&) override;
  Ref<SceneObject> switched;
};
