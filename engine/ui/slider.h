// A value that the player sets by dragging along its rectangle.
#pragma once

#include "engine/object/event.h"
#include "engine/ui/pointers.h"
#include "engine/ui/rect_transform.h"

class Description;

class Slider : public Component, public PressHandler, public DragHandler {
 public:
  static void Describe(Description& d);

  float GetValue() const { return _value; }
  // Clamps the value. Raises the event if that changes it, also when code calls it.
  void SetValue(float value);
  Event<float> OnChanged;

  void OnPress(const Pointer& pointer) override { Follow(pointer); }
  void OnRelease(const Pointer&) override {}
  void OnDrag(const Pointer& pointer) override { Follow(pointer); }
  void OnEnable() override { Show(); }

 private:
  void Follow(const Pointer& pointer);
  void Show() const;

  float _value = 0, _min = 0, _max = 1;
  bool _whole = false;                  // only whole numbers
  Ref<RectTransform> _handle, _filled;  // moved by their anchors: the handle to the value, the filled part up to it
};
