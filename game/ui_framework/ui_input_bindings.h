// Bindings of elements through which the player sets a value. The screen's value shows in the element; what the player
// does goes to the function of the same name with "Changed" behind it.
#pragma once

#include "game/ui_framework/ui_base_binding.h"

class DropDown;
class InputField;
class Slider;
class Toggle;
class ToggleGroup;

// Also as one of several choices: a text turns it on that equals its own.
class UIToggleBinding : public UIBaseBinding {
 public:
  static void Describe(Description& d);
  void Assign(const OfferedProperty& property) override;
  void Bind(const OfferedMethod& method) override;

 private:
  void Apply(bool on);
  void ApplyData(const std::string& data);
  void OnChanged(bool on);
  Toggle* GetToggle();
  Ref<Toggle> _toggle;
  std::string _data;
  Callback<bool> _changed;
  Callback<std::string> _selected;
};

class UIToggleGroupBinder : public UIBaseBinding {
 public:
  static void Describe(Description& d);
  void Assign(const OfferedProperty& property) override;
  void Apply(int index);

 private:
  std::vector<Ref<Toggle>> _toggles;
  Ref<ToggleGroup> _toggleGroup;
};

class UISliderBinding : public UIBaseBinding {
 public:
  static void Describe(Description& d);
  void Assign(const OfferedProperty& property) override;
  void Bind(const OfferedMethod& method) override;

 private:
  void Apply(float value);
  void OnChanged(float value) { _changed(value); }
  Slider* GetSlider();
  Ref<Slider> _slider;
  Callback<float> _changed;
};

// Tells the place of a choice and its text.
class UIBindDropDown : public UIBaseBinding {
 public:
  static void Describe(Description& d);
  void Bind(const OfferedMethod& method) override;

 private:
  void OnChanged(int index);
  Ref<DropDown> _dropDown;
  Callback<int, std::string> _changed;
};

// Tells a text when the player has finished writing it. Where that takes the enter key, other ends of writing tell an
// empty one, and what stands in the field stays there.
class UIEndEditBinding : public UIBaseBinding {
 public:
  static void Describe(Description& d);
  void Bind(const OfferedMethod& method) override;

 private:
  void OnEndEdit(std::string text);
  Ref<InputField> _inputField;
  bool _clearOnSubmit = false, _onlyByEnter = false;
  Callback<std::string> _ended;
};
