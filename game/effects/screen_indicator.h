// Keeps a marker over something in the arena; while that is off the screen, the marker waits at the edge and points
// there.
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
  void SetTrackingEnabled(bool on) { _trackingEnabled = on; }  // else it stays where it is
  void SetShowOffScreen(bool on) { _showOffscreen = on; }
  bool InsideScreen() const;  // the target is to be seen
  // Where the marker is: on the screen, 0 to 1, with its distance from the camera; and in the world.
  Vector3 GetClampedViewPos();
  Vector3 GetClampedWorldPos();
  const Vector3& LastViewPos() const { return _lastViewPos; }

  void OnStart() override { OnLateFrame(); }
  void OnLateFrame() override;
  void OnDisable() override;

 protected:
  Camera* GetCamera() const;
  Vector3 GetWorldCentrePoint() const;    // on the ground in the middle of the screen
  Vector3 GetObjectPointOnPlane() const;  // below the target

  // Set in its template.
  Ref<Transform> _indicator;
  bool _trackingEnabled = true;

 private:
  Vector4 _indicatorBounds{0.05f, 0.95f, 0.05f, 0.95f};  // of the marker on the screen: left, right, bottom, top
  float _marginInsideScreen = 0;                         // parts of the screen at its edge that don't count as seen
  float _heightOffset = 3.5f;                            // above the target
  float _projectedZ = 5;                                 // metres from the camera
  Vector3 _planeCentre;                                  // its height is that of the ground
  bool _trackAll = false;                                // the whole object follows, not only the marker
  bool _showOffscreen = true;                            // else nothing of it is to be seen then
  bool _alwaysShowIndicator = true;                      // on the screen too, lying flat
  Ref<SceneObject> _display;                             // shown with the marker
  bool _showDisplayOffScreen = true;

  Ref<Transform> _target;
  Vector3 _lastViewPos{0.5f, 0.5f, 0.5f};
};
