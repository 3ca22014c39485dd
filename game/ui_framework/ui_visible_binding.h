// Bindings that show and hide objects.
#pragma once

#include "engine/math/curve.h"
#include "engine/object/enum.h"
#include "engine/object/event.h"
#include "engine/object/scene_object.h"
#include "game/ui_framework/ui_base_binding.h"

class CanvasGroup;
class Renderer;

// Switches its object on and off, by a bool or by comparing a number with flagValue.
class UIVisibleBinding : public UIBaseBinding {
 public:
  static void Describe(Description& d);
  void Assign(const OfferedProperty& property) override;

  enum class ComparisonMode { Equal, LessOrEqual, GreaterOrEqual, Less, Greater, NotEqual };

  int FlagValue() const { return flagValue; }
  bool Negate() const { return _negate; }
  float DelayIn() const { return delayIn; }

  void Apply(bool visible) { Show(visible != _negate); }
  void ApplyFlagValue(int value) { Show(GetFlagCompare(value) != _negate); }
  bool GetFlagCompare(int value) const;        // its own value is the left operand: flagValue <= value
  void SetVisible(bool visible, float delay);  // replaces an earlier change that is still delayed

 private:
  void Show(bool visible);

  int flagValue = 0;
  ComparisonMode _comparisonMode = ComparisonMode::Equal;
  bool _negate = false;
  // If the content wires one of these, the object itself is not switched, unless the flag below says so.
  WiredEvent<bool> _onChangedVisibility;
  WiredEvent<> _onVisible, _onInvisible;
  bool _applyVisiblityAndEvent = false;
  float delayIn = 0, delayOut = 0;  // seconds
};
const EnumMembers& MembersOf(UIVisibleBinding::ComparisonMode);

// The same, driven by wired events instead of a path.
class UIVisibleBindingConditional : public UIBaseBinding {
 public:
  static void Describe(Description& d);
  void Apply(int argument) { GetObject().SetActive(argument == value); }

 private:
  int value = 1;
};

// Switches a renderer on and off.
class UIHideBinding : public UIBaseBinding {
 public:
  static void Describe(Description& d);
  void Assign(const OfferedProperty& property) override;

 private:
  void Apply(bool visible);
  Ref<Renderer> _renderer;  // null: the one of the first descendant with this name or path
  std::string _transformName;
};

// Fades a group of elements in and out.
class UICanvasGroupBinding : public UIBaseBinding {
 public:
  static void Describe(Description& d);
  void Assign(const OfferedProperty& property) override;
  void AssignGetter(const OfferedProperty& property) override;

 private:
  void ApplyAlpha(float alpha);
  void Apply(bool visible);
  void ApplyTween(const TweenBind<bool>& visible);
  float Alpha() const;
  CanvasGroup* Group() const;
  void SetUsable(bool usable);
  void Fade(float alpha, float time, void (UICanvasGroupBinding::*completed)());
  void OnShown();
  void OnHidden();

  bool _ignoreTimeScale = true;
  bool _disableOnInvisible = true;  // so that hidden elements take no input
  mutable Ref<CanvasGroup> _canvasGroup;
  Curve _ease = Curve::Linear();
  bool _hideImmediately = false;

 protected:
  float _easeTime = 0;
  bool _showImmediately = false;
  bool _disableObject = false;
};

// For a card over other screens: shown at once, hidden with a fade.
class UICardBinding : public UICanvasGroupBinding {
 public:
  static void Describe(Description& d) { UICanvasGroupBinding::Describe(d); }
  UICardBinding() {
    _easeTime = 0.15f;
    _showImmediately = _disableObject = true;
  }
};
