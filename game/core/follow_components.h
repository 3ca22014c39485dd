// Components that follow another object, or keep their own rotation.
#pragma once

#include "engine/object/component.h"
#include "engine/object/transform.h"

class Description;

// A chain of objects that trail behind a head, each smoothing the way it faces.
class LaggedTransformFollow : public Component {
 public:
  static void Describe(Description& d);

  const Ref<LaggedTransformFollow>& Child() const { return _child; }
  void Init(Transform& parent);
  void UpdateTransform(Transform& parent);  // and all down the chain

  void OnStart() override;
  void OnFrame() override;

  Vector3 direction;  // the smoothed facing

 private:
  float _smoothTime = 4;
  Vector3 _offset{0, 0, -2};  // from the one ahead, in its frame
  Ref<LaggedTransformFollow> _child;
  bool _isRoot = false;
};

// Keeps chosen axes fixed in the world while the parent turns.
class KeepOriginalRotation : public Component {
 public:
  static void Describe(Description& d);
  void OnStart() override;
  void OnFrame() override;

 private:
  bool _keepOriginalXRotation = false, _keepOriginalYRotation = false, _keepOriginalZRotation = false;
  Vector3 _OriginalUp, _OriginalRight;
};

// Holds a world rotation; kept axes follow the parent instead. All in Euler degrees.
class SetWorldRotation : public Component {
 public:
  static void Describe(Description& d);
  void OnLateFrame() override;

 private:
  Vector3 _worldRotation, _localRotation;
  bool _keepOriginalXRotation = false, _keepOriginalYRotation = false, _keepOriginalZRotation = false;
};
