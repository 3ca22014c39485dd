// Helpers for numbers on screens.
#pragma once

#include "engine/object/component.h"

class Description;
class Label;
class Transform;

// Beside a text: keeps something, such as an icon, over the first number in it.
class AlignToNumberCharacters : public Component {
 public:
  static void Describe(Description& d);
  void OnEnable() override;
  void OnLateFrame() override;

 private:
  Ref<Transform> _aligned;
};

// For wired events that tell a number, such as a slider's.
class SetNumericValue : public Component {
 public:
  static void Describe(Description& d);
  void SetValue(float value);

 private:
  Ref<Label> _text;  // none: that of its own object
};
