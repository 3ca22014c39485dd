// The thumb stick: it appears where the player touches and tells where on the screen the car shall drive. Touching with
// a second finger, or drawing the thumb back into the middle, brakes. Stands below the canvas of a match's scene, and
// steers from the moment in which a player's driver takes it.
#pragma once

#include "engine/math/vector.h"
#include "engine/object/component.h"

class CameraTracker;
class Car;
class Description;
class Image;
class Material;
class Mesh;
class PlayerCar;
class RectTransform;

class TapToSteerTest final : public Component {
 public:
  static void Describe(Description& d);

  void Init(PlayerCar& playerCar);
  void Clear();

  void OnFrame() override;

 private:
  void ReadTouches();
  void ShowThumbStick(const Vector2& screenPosition);
  void UpdateThumbStick(const Vector2& screenPosition);
  void HideThumbStick();
  void Steer();
  void DrawArrow() const;
  Vector2 ToStick(const Vector2& screenPosition) const;  // on the plane of the stick's images
  Vector3 CarForward() const;                            // on the ground

  // Set in its template. Radii in metres around the car.
  Ref<SceneObject> _joystickRoot;
  Ref<RectTransform> _joyCenter, _joyThumb;
  Ref<Mesh> _arrowMesh;  // points to +z
  Ref<Material> _arrowMaterial, _handBrakeMaterial;
  float _cursorSmoothSpeed = 10;
  float _deadZone = 0.01f;
  float _steerRadius = 4.5f;
  float _brakeRadius = 1.5f;     // the thumb within it brakes
  float _autoAlignSpeed = 2.5f;  // how quickly the car drives straight on when nobody touches
  float _cameraBlendSpeed = 5;
  float _handBrakeAngle = 60;  // degrees to the side from which on the tail is thrown round
  float _cameraOrthoSize = 11;

  Ref<PlayerCar> _playerCar;
  Vector3 _offset;  // from the car to where it shall drive
  Vector3 _interpolatedOffset;
  int _activeTouchID = -1;
  Vector2 _joyCenterPosition;
  float _twoFingerTime = 0;  // seconds
  bool _handBraking = false;
};
