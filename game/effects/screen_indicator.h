// Keeps a marker over a target in the arena. While the target is off the screen, the marker stays at the edge and
// points to it.
#pragma once

#include "engine/math/vector.h"
#include "engine/object/component.h"

class Camera;
class Description;
class SceneObject;
class Transform;

class ScreenIndicator : public Component {
 public:
  static void Describe(Description& d);

  Transform* Target() const { return _target.Get(); }
  void SetTarget(Transform* target) { _target = target; }
  void SetTrackingEnabled(bool on) { _trackingEnabled = on; }  // false: it stays where it is
  void SetShowOffScreen(bool on) { _showOffscreen = on; }
  bool InsideScreen() const;  // whether the target is visible
  // Position of the marker: in the viewport, 0 to 1, with its distance from the camera; and in world space.
  Vector3 GetClampedViewPos();
  Vector3 GetClampedWorldPos();
  const Vector3& LastViewPos() const { return _lastViewPos; }

  void OnStart() override { OnLateFrame(); }
  void OnLateFrame() override;
  void OnDisable() override;

 protected:
  Camera* GetCamera() const;
  Vector3 GetWorldCentrePoint() const;    // ground point at the centre of the screen
  Vector3 GetObjectPointOnPlane() const;  // ground point below the target

  // Set in its template.
  Ref<Transform> _indicator;
  bool _trackingEnabled = true;

 private:
  Vector4 _indicatorBounds{0.05f, 0.95f, 0.05f, 0.95f};  // of the marker in the viewport: left, right, bottom, top
  float _marginInsideScreen = 0;                         // fraction of the screen at each edge that counts as outside
  float _heightOffset = 3.5f;                            // above the target
  float _projectedZ = 5;                                 // metres from the camera
  Vector3 _planeCentre;                                  // its y is the height of the ground
  bool _trackAll = false;                                // moves the whole object, not only the marker
  bool _showOffscreen = true;                            // false: hidden while the target is off the screen
  bool _alwaysShowIndicator = true;                      // also while the target is on the screen, lying flat
  Ref<SceneObject> _display;                             // shown with the marker
  bool _showDisplayOffScreen = true;

  Ref<Transform> _target;
  Vector3 _lastViewPos{0.5f, 0.5f, 0.5f};
};
