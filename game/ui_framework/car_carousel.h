// Carousel of 3D items in the menu's scene, such as vehicles and prize machines. The player drags or flicks it, taps an
// item at the side, or uses the arrow keys where _takesKeys is set. It always comes to rest on an item, and reports the
// item's name whenever another one reaches the middle.
//
// The items are the children of its scroll root. An item's name is that of its object.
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
  static constexpr const char* SPACER_NAME = "Car Carousel Spacer";     // a gap that is never selected
  static void SetMinConstraint(int index) { *_minConstraint = index; }  // the first item that can be selected

  void Assign(const OfferedProperty& property) override;
  void Apply(int index) { ApplyTween(index); }
  void ApplyTween(const TweenBind<int>& index);

  // Enables touch input. Screens can also do so through a CarCarouselTouches on its object.
  void SetTakesTouches(bool on);
  void SetTakesKeys(bool on) { _takesKeys = on; }
  void RefreshItems();                            // call it after adding or removing children
  float Max() const { return _max; }              // position of the last item
  int ComputeHighlightedIndex(float xPos) const;  // the item nearest to that position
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
  bool LayOut();  // false if an item was destroyed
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
  int IndexAt(const Vector2& screenPoint) const;  // -1 if there is none
  void StepByKeys();
  bool IsHere() const;  // true if its floor is shown
  bool HoldsLock() const;
  void LetGo();

  static PerApp<int> _minConstraint;

  float _spacerWidth = 2, _spacing = 2;
  Ref<UVScroll> _uvScroll;  // texture that scrolls with it
  Ref<Camera> _camera;
  float _scale = 0.75f;
  Curve _shape, _shift;  // depth and sideways shift, by the position on the screen from 0 (left) to 1 (right)
  float _verticalOffset = 0;
  Ref<Transform> _scrollRoot;
  float _damping = 1;
  float _flickStrength = 20;
  Vector3 _initialRotation{-90, 145, 0};  // of the items, in world space
  Ref<Transform> _dragPlane;
  WiredEvent<std::string> _onUpdated;
  int _floorPosition = 1;   // floor of the menu's background on which it takes touches
  bool _takesKeys = false;  // the arrow keys move it

  std::vector<Item> _items;
  float _max = 0;
  float _velocity = 0, _xPos = 0;
  int _lastHighlightedIndex = -1, _releaseTarget = 0;
  int _draggingFinger = -1;
  bool _takesTouches = true;
  bool _swiped = false;  // the player or a screen has moved it since it was enabled; it is silent before
};

// Binding that enables touch input of the carousel on its object.
class CarCarouselTouches : public UIBaseBinding {
 public:
  static void Describe(Description& d) { UIBaseBinding::Describe(d); }
  void Assign(const OfferedProperty& property) override;

 private:
  void Apply(bool on);
};
