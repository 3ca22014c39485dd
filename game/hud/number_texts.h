// Helpers for numbers on screens.
#pragma once

#include "engine/object/component.h"

class Description;
class Label;
class Transform;

// Centres another object, such as an icon, on the first number in the text of its own object.
class AlignToNumberCharacters : public Component {
 public:
  static void Describe(Description& d);
  void OnEnable() override;
  void OnLateFrame() override;

 private:
  Ref<Transform> _aligned;
};

// Shows the number of a wired event, such as a slider's.
class SetNumericValue : public Component {
 public:
  static void Describe(Description& d);
  void SetValue(float value);

 private:
  Ref<Label> _text;  // null: the one on its own object
};
