// Keeps its object at a target's place plus an offset: effects and labels ride on vehicles with it.
#pragma once

#include "engine/object/component.h"
#include "engine/object/transform.h"

class Description;

class ObjectTracker : public Component {
 public:
  static void Describe(Description& d);

  void Init(Transform* target, const Vector3& offset);  // null stops following
  const Vector3& Offset() const { return _offset; }
  void SetOffset(const Vector3& offset) { _offset = offset; }

  void OnCreate() override { _originalOffset = _offset; }
  void OnLateFrame() override;

 private:
  Vector3 _offset{0, 1, 0};
  bool _relativeOffset = false;  // turns with the target
  float _cameraOffset = 0;       // if negative, moves it towards the match camera, by twice as many metres
  Ref<Transform> _target;
  Vector3 _originalOffset;
};
