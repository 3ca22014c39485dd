// Bindings of input elements. The element shows the value of the context. The player's changes go to the function with
// the same name plus "Changed".
#pragma once

#include "game/ui_framework/ui_base_binding.h"

class DropDown;
class InputField;
class Slider;
class Toggle;
class ToggleGroup;

// Also works as a radio button: a bound text turns it on if it equals its own one.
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

// Passes the index and the text of the selected option.
class UIBindDropDown : public UIBaseBinding {
 public:
  static void Describe(Description& d);
  void Bind(const OfferedMethod& method) override;

 private:
  void OnChanged(int index);
  Ref<DropDown> _dropDown;
  Callback<int, std::string> _changed;
};

// Passes the text on when the player has finished editing. With _onlyByEnter, ending it otherwise passes an empty text
// and leaves the field as it is. With _clearOnSubmit, the player writes on in the empty field; an empty text ends that.
// Closing the screen drops a text that was not sent.
class UIEndEditBinding : public UIBaseBinding {
 public:
  static void Describe(Description& d);
  void Bind(const OfferedMethod& method) override;
  void OnDisable() override;

 private:
  void OnEndEdit(std::string text);
  Ref<InputField> _inputField;
  bool _clearOnSubmit = false, _onlyByEnter = false;
  Callback<std::string> _ended;
};
