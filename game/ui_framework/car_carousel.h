// A row of things in the menu's scene, bent along curves: vehicles, prize machines. The player drags and flicks it,
// taps one at the side, or goes on by the arrow keys where it takes them; it comes to rest on one of them and tells its
// name whenever another is in the middle.
//
// The things are the children of its scroll root, and their names are those of its objects.
#pragma once

#include <string>
#include <vector>

#include "engine/math/curve.h"
#include "engine/object/app.h"
#include "engine/object/event.h"
#include "game/ui_framework/ui_base_binding.h"

class Camera;
struct Finger;
class UVScroll;

class CarCarousel : public UIBaseBinding {
 public:
  static void Describe(Description& d);
  static constexpr const char* SPACER_NAME = "Car Carousel Spacer";     // a gap that is never in the middle
  static void SetMinConstraint(int index) { *_minConstraint = index; }  // the first that may be in the middle

  void Assign(const OfferedProperty& property) override;
  void Apply(int index) { ApplyTween(index); }
  void ApplyTween(const TweenBind<int>& index);

  // Whether fingers may move it; screens may also say so by a CarCarouselTouches on its object.
  void SetTakesTouches(bool on);
  void SetTakesKeys(bool on) { _takesKeys = on; }
  void RefreshItems();                            // after a change of the children
  float Max() const { return _max; }              // the place of the last one
  int ComputeHighlightedIndex(float xPos) const;  // the nearest to that place
  float ComputeXPos(int index) const;

  void OnCreate() override;
  void OnEnable() override;
  void OnFrame() override;
  void OnDisable() override;

 private:
  struct Item {
    Ref<SceneObject> object;
    std::string name;
    bool isSpacer;
  };
  float WidthOf(const Item& item) const { return item.isSpacer ? _spacerWidth : _spacing; }
  bool LayOut();  // false when something has gone
  void Highlight(int index);
  void Constrain(float seconds);
  void ScrollTexture();

  void OnFingerDown(const Finger& finger);
  void OnFingerSet(const Finger& finger);
  void OnFingerUp(const Finger& finger);
  void OnFingerSwipe(const Finger& finger);
  void Slide(const Finger& finger);
  void SettleAt(float xPos);
  void SettleOn(int index);
  int IndexAt(const Vector2& screenPoint) const;  // -1: there is none
  void StepByKeys();
  bool IsHere() const;  // its floor is shown
  bool HoldsLock() const;
  void LetGo();

  static PerApp<int> _minConstraint;

  float _spacerWidth = 2, _spacing = 2;
  Ref<UVScroll> _uvScroll;  // moves along
  Ref<Camera> _camera;
  float _scale = 0.75f;
  Curve _shape, _shift;  // depth and shift to the side, by the place on the screen: 0 at its left edge, 1 at its right
  float _verticalOffset = 0;
  Ref<Transform> _scrollRoot;
  float _damping = 1;
  float _flickStrength = 20;
  Vector3 _initialRotation{-90, 145, 0};  // of the things, in the world
  Ref<Transform> _dragPlane;
  WiredEvent<std::string> _onUpdated;
  int _floorPosition = 1;   // of the menu's background on which it takes touches
  bool _takesKeys = false;  // arrows lead on

  std::vector<Item> _items;
  float _max = 0;
  float _velocity = 0, _xPos = 0;
  int _lastHighlightedIndex = -1, _releaseTarget = 0;
  int _draggingFinger = -1;
  bool _takesTouches = true;
  bool _swiped = false;  // somebody has moved it since it came: only then is it heard
};

// Lets a screen say whether fingers may move the carousel of its object.
class CarCarouselTouches : public UIBaseBinding {
 public:
  static void Describe(Description& d) { UIBaseBinding::Describe(d); }
  void Assign(const OfferedProperty& property) override;

 private:
  void Apply(bool on);
};
