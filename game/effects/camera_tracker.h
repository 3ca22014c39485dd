// The camera of a match: looks down on the arena and follows one object, ahead of where it drives, wider when it is
// fast. Stands on the camera's object.
#pragma once

#include "engine/content/layers.h"
#include "engine/object/component.h"
#include "engine/object/transform.h"
#include "engine/time/ease.h"

class Camera;
class Description;

class CameraTracker : public Component {
 public:
  static void Describe(Description& d);

  Transform* Target() const { return _target.Get(); }
  void SetTarget(Transform* target) { _target = target; }  // none: it stays where it is
  const Vector3& ObjectVelocity() const { return _objectVelocity; }
  void SetObjectVelocity(const Vector3& velocity) { _objectVelocity = velocity; }  // of the target, in each frame
  float LookWeight() const { return _forwardLookWeight; }                          // how far it looks ahead
  void SetLookWeight(float weight) { _forwardLookWeight = weight; }

  // Both are added to the size of the view, in metres from its middle to its top.
  float ZoomOffset() const { return _zoomOffset; }
  void SetZoomOffset(float offset);  // seen at once
  float ShakeOffset = 0;             // seen from the next frame on
  // Over so many seconds.
  void ZoomTo(float offset, float seconds, Ease ease, float delay = 0);
  void ChangeLookWeight(float weight, float seconds);

  // A blow at that place: so many metres where the target is, less farther away.
  void Shake(float metres, const Vector3& place);

  // Locked to its target: without smoothing, at the narrowest size, moved by Offset.
  void SetLockedMode(bool locked) { _lockedMode = locked; }
  const Vector3& Offset() const { return _offset; }
  void SetOffset(const Vector3& offset) { _offset = offset; }

  const Vector2& OrthoSizeRange() const { return _orthoSizeRange; }  // narrowest and widest
  void SetOrthoSizeRange(const Vector2& range) { _orthoSizeRange = range; }

  void EnableCamera(bool on);                    // off: it sees nothing and is parked
  void CentreOnTarget(const Vector3& position);  // at once
  void Centre();                                 // back to the middle of the arena, at its widest
  Camera* GetCamera() const { return _camera.Get(); }

  static float Damp(float a, float b, float lambda, float dt);  // towards b, alike at every frame rate

  Vector3 offset;  // from the point that it looks at

  void OnCreate() override;
  void OnLateFrame() override;

 private:
  void Follow();
  void ShowSize();
  void MoveTo(const Vector3& position);  // and forgets a blow
  void ApplyShake();

  float _inverseForwardLook = 1.5f;  // the target's velocity is divided by it to look ahead
  float _inverseSpeedToZoom = 15;    // at that speed of the camera the view is widest
  float _cameraSnapDistance = 100;   // from there it jumps
  Vector2 _orthoSizeRange{15, 30};
  float smoothTime = 0.3f;
  Ref<Transform> _target;
  Ref<Camera> _camera;
  LayerMask _cameraMask;
  Vector3 velocity;
  float _orthoSize = 0;
  float _forwardLookWeight = 1;
  Vector3 _objectVelocity;
  float _zoomOffset = 0;
  bool _lockedMode = false;
  Vector3 _offset;
  float _shake = 0;            // metres, fading
  Vector3 _shakeDisplacement;  // how far it stands beside its place
};
