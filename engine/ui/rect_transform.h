// The rectangle that an object takes up on a canvas, set in relation to its parent's. One unit is one of the canvas.
//
// The object stands at the rectangle's pivot. Moving its Transform moves the anchored position, and the other way
// round.
#pragma once

#include <optional>

#include "engine/math/vector.h"
#include "engine/object/component.h"

class Camera;

class RectTransform : public Component {
 public:
  static void Describe(Description& d);

  // Where in the parent's rectangle its corners are held: (0, 0) is the bottom left, (1, 1) the top right. Without a
  // parent rectangle all of it is one point, the parent's place.
  const Vector2& AnchorMin() const { return _anchorMin; }
  const Vector2& AnchorMax() const { return _anchorMax; }
  void SetAnchors(const Vector2& min, const Vector2& max);
  const Vector2& Pivot() const { return _pivot; }  // the part of its own rectangle that is at the object's place
  void SetPivot(const Vector2& pivot);
  Vector2 AnchoredPosition() const;  // of the pivot, from the same point between the anchors
  void SetAnchoredPosition(const Vector2& position);
  const Vector2& SizeDelta() const { return _sizeDelta; }  // its size beyond the distance between the anchors
  void SetSizeDelta(const Vector2& size);

  const Vector2& Size() const { return _size; }
  const Vector2& Min() const { return _min; }  // the bottom left corner, in the object's own coordinates
  bool Contains(const Vector2& local) const;

  void OnCreate() override { Place(); }
  void OnMoved() override;

 private:
  void Place();  // after a change of anything that decides where it is; then those below it

  Vector2 _anchorMin{0.5f, 0.5f}, _anchorMax{0.5f, 0.5f}, _pivot{0.5f, 0.5f};
  Vector2 _anchored, _sizeDelta{100, 100};
  Vector2 _size, _min;
  Vector2 _origin;                // the local position from which the anchored one counts
  Vector2 _placed;                // the local position that belongs to _anchored; any other was written since
  const void* _parent = nullptr;  // in relation to which it was placed
  bool _isPlaced = false;
};

// A point of the screen in the object's own coordinates, on the rectangle's plane. None without a camera, and when the
// line of sight does not meet the plane or the object is scaled to nothing.
std::optional<Vector2> ScreenToLocal(const RectTransform& rectangle, const Vector2& screenPoint, const Camera* camera);
