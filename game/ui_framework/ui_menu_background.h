// The scene behind the menu: floors one above the other, of which one is shown. The player drags it up and down, or
// goes on by the arrow keys; let go, it glides to a floor.
#pragma once

#include "engine/object/app.h"
#include "engine/object/scene_object.h"
#include "engine/time/ease.h"
#include "engine/time/tween.h"
#include "game/ui_framework/ui_base_binding.h"

class Camera;
enum class Key;
struct Finger;

class UIMenuBackground : public UIBaseBinding {
 public:
  static void Describe(Description& d);
  static PerApp<Ref<UIMenuBackground>> instance;  // the scene's

  // One finger moves one thing: whoever notices first that a movement is his takes the lock, and others keep still.
  static PerApp<Ref<SceneObject>> interactionLock;
  static constexpr float swipePixelsForLock = 5;  // a longer movement belongs to somebody

  int currentFloorPosition = 0;              // the floor that is shown
  int NumFloors() const { return _floors; }  // the highest one's number
  void SetLockScrolling(bool locked) { _lockScrolling = locked; }
  const Ref<Camera>& MenuCamera() const { return _menuCamera; }

  void Bind(const OfferedMethod& method) override;
  void Assign(const OfferedProperty& property) override;
  void Apply(float position);  // in floors
  void ApplyTween(const TweenBind<float>& position);

  void OnCreate() override;
  void OnEnable() override;
  void OnFrame() override;
  void OnDisable() override;

 private:
  void OnFingerDown(const Finger& finger);
  void OnFingerSet(const Finger& finger);
  void OnFingerUp(const Finger& finger);
  void Release();
  void SetHeight(float y);
  float Height() const { return GetTransform().LocalPosition().y; }
  int NearestFloor() const;  // in the scene's direction: floor 2 is -2
  void GlideTo(int floor);   // likewise
  void StepByKeys();
  bool IsHeld() const;  // it does not follow the player

  bool _lockScrolling = false;
  float _swipeDistanceThreshold = 0.075f;  // a flick is longer than this, scaled, and shorter than so many seconds
  Ref<Camera> _menuCamera;
  float _dragPlaneZ = 10;
  float _floorSize = 6;  // metres
  Ease _easeType = Ease::InOutQuad;
  float _easeSpeed = 10;  // of the glide, in metres per second
  int _floors = 5;
  float _edgeElasticity = 3;  // metres by which it can be pulled past its ends

  Callback<float> _onMenuPositionUpdated;
  Tween _tween;  // the glide
  Vector2 _lastVelocity;
  int _lastTarget = 0;
  bool _scrolling = false;  // to where a screen has sent it
  float _lastPosition = 0;
  int _draggingFinger = -1;
};

// Lets another path move the same background.
class UIMenuBackgroundSetter : public UIBaseBinding {
 public:
  static void Describe(Description& d) { UIBaseBinding::Describe(d); }
  void Assign(const OfferedProperty& property) override;
};

// Lets a screen say whether the player may move the background of its object; screens still send it on. Of several,
// each can forbid it.
class UIMenuHold : public UIBaseBinding {
 public:
  static void Describe(Description& d) { UIBaseBinding::Describe(d); }
  void Assign(const OfferedProperty& property) override;
  bool holds = false;

 private:
  void ApplyLock(bool locked) { holds = locked; }
  void ApplyFreedom(const TweenBind<bool>& free) { holds = !free.value; }
};

// Where the line of sight through a point of the screen meets a plane, in front of the camera or behind it.
Vector3 PointOnPlane(const Camera& camera, const Vector2& screenPoint, const Vector3& normal, float planeDistance);
// How the player goes on by two keys: -1, 1, or 0, also while something lies over the scene.
int StepByKeys(App& app, Key back, Key on);
