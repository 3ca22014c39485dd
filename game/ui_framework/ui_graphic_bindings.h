// Bindings that change how elements look.
#pragma once

#include "engine/math/colour.h"
#include "engine/object/enum.h"
#include "engine/object/event.h"
#include "engine/time/ease.h"
#include "engine/time/tween.h"
#include "game/ui_framework/ui_base_binding.h"

class Image;
class ScreenElement;
class Texture;

// Sets the colour, only its alpha, or one of a list of colours. Each write also enables the element.
class UIImageColorBinding : public UIBaseBinding {
 public:
  static void Describe(Description& d);
  void Assign(const OfferedProperty& property) override;
  void AssignGetter(const OfferedProperty& property) override;

 private:
  void Apply(const Colour& colour);
  void ApplyAlpha(float alpha);
  void ApplyIndex(int index);
  Colour GetColour() const;
  float GetAlpha() const { return GetColour().a; }
  ScreenElement* Element() const;

  mutable Ref<ScreenElement> _image;
  WiredEvent<> _onChanged;
  std::vector<Colour> _colors;
};

class UISpriteBinding : public UIBaseBinding {
 public:
  static void Describe(Description& d);
  void Assign(const OfferedProperty& property) override;

 private:
  void Apply(const Ref<Texture>& sprite);
  void ApplyIndex(int index);

  std::vector<Ref<Texture>> _spriteList;
  Ref<Image> _image;
  bool _setNativeSize = false;
};

class UIBindSpriteFill : public UIBaseBinding {
 public:
  static void Describe(Description& d);
  void Assign(const OfferedProperty& property) override;

 private:
  void Apply(const TweenBind<float>& amount);
  void ApplyFloat(float amount) { Apply(amount); }

  Ref<Image> _image;
  float _tweenTime = 0.5f;
  Ease _easeType = Ease::InOutQuad;
  bool _useTweenTime = true;  // instead of the duration that the context passes
  Tween _running;
};

// Shows pictures that are only known at run time, such as photos.
class UITextureBinding : public UIBaseBinding {
 public:
  static void Describe(Description& d);
  void Assign(const OfferedProperty& property) override;
  void AssignGetter(const OfferedProperty& property) override;

  enum class FitMethod {
    None,
    Ratio  // covers a square parent and keeps its aspect ratio, so its longer sides overlap the parent
  };

 private:
  void Apply(const Ref<Texture>& texture);
  Ref<Texture> GetTexture() const;

  mutable Ref<Image> _image;
  FitMethod _fitMethod = FitMethod::None;
};
const EnumMembers& MembersOf(UITextureBinding::FitMethod);
