// A switch that the player turns on and off, alone or in a group of which one is on.
#pragma once

#include "engine/object/event.h"
#include "engine/object/scene_object.h"
#include "engine/ui/pointers.h"

class Description;
class ToggleGroup;

class Toggle : public Component, public ClickHandler {
 public:
  static void Describe(Description& d);

  bool IsOn() const { return _isOn; }
  // Raises the event if that changes it, also when code calls it.
  void SetOn(bool on);
  Event<bool> OnChanged;

  void OnClick(const Pointer&) override;
  void OnSubmit() override { OnClick({}); }
  void OnEnable() override { Show(); }

 private:
  friend class ToggleGroup;
  void Show() const;

  bool _isOn = false;
  Ref<ToggleGroup> _group;
  Ref<SceneObject> _whenOn, _whenOff;  // visible only then
};

class ToggleGroup : public Component {
 public:
  // Turns all others of the group off.
  void NotifyToggleOn(const Toggle& toggle);
};
