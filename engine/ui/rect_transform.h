// The rectangle that an object takes up on a canvas, set in relation to its parent's. One unit is one of the canvas.
//
// The object stands at the rectangle's pivot. Moving its Transform moves the anchored position, and the other way
// round. What is read here is always up to date, below inactive parents too; the Transform follows when it is read, and
// otherwise with the next frame.
#pragma once

#include <optional>
#include <vector>

#include "engine/math/vector.h"
#include "engine/object/component.h"

class Camera;
class CanvasGroup;
class Canvases;
class ClipArea;
class Layout;
class ScreenElement;

// A component that has a say in the size of its object.
class SizeRule {
 public:
  virtual ~SizeRule() = default;
  virtual void Apply(Vector2& size) const = 0;
};

class RectTransform final : public Component {
 public:
  static void Describe(Description& d);

  // Where in the parent's rectangle its corners are held: (0, 0) is the bottom left, (1, 1) the top right. Without a
  // parent rectangle all of it is one point, the parent's place. In a Layout that one decides, and anchored positions
  // count from the place that it gives.
  const Vector2& AnchorMin() const { return _anchorMin; }
  const Vector2& AnchorMax() const { return _anchorMax; }
  void SetAnchors(const Vector2& min, const Vector2& max);
  const Vector2& Pivot() const { return _pivot; }  // the part of its own rectangle that is at the object's place
  void SetPivot(const Vector2& pivot);
  Vector2 AnchoredPosition() const;  // of the pivot, from the same point between the anchors
  void SetAnchoredPosition(const Vector2& position);
  const Vector2& SizeDelta() const { return _sizeDelta; }  // its size beyond the distance between the anchors
  void SetSizeDelta(const Vector2& size);

  const Vector2& Size() const { return Update(), _size; }
  const Vector2& Min() const { return Update(), _min; }  // the bottom left corner, in the object's own coordinates
  Vector2 Middle() const { return Min() + _size / 2; }
  bool Contains(const Vector2& local) const;
  Vector2 WantedSize(float width = 0) const;  // if it were left to itself; or, but for that width

  void Update() const;  // brings the rectangle and the Transform up to date, those of its parents first

  void OnCreate() override;
  void OnEnable() override { Resized(); }
  void OnDisable() override { Resized(); }
  void OnMoved() override;
  void OnChildrenChanged() override { Resized(); }

 private:
  friend class Canvas;
  // What else its object has, looked up once.
  struct Parts {
    size_t seen = 0;
    Layout* layout = nullptr;
    CanvasGroup* group = nullptr;
    ClipArea* clip = nullptr;
    bool isOnTop = false;
    std::vector<SizeRule*> rules;
    std::vector<ScreenElement*> elements;
  };
  const Parts& GetParts() const;
  void Resized();  // something that decides about sizes and places has changed
  void Place();

  Vector2 _anchorMin{0.5f, 0.5f}, _anchorMax{0.5f, 0.5f}, _pivot{0.5f, 0.5f};
  Vector2 _anchored, _sizeDelta{100, 100};
  Vector2 _size, _min;
  Vector2 _slotMin, _slotSize;    // as the layout of its parent said, in the parent's coordinates
  const void* _slotOf = nullptr;  // that parent
  int _slotAt = 0;                // the number of changes known then
  Vector2 _origin;                // the local position from which the anchored one counts
  Vector2 _placed;                // the local position that belongs to _anchored; any other was written since
  const void* _parent = nullptr;  // in relation to which it was placed
  int _upToDateAt = 0;            // the number of changes known then
  int _changes = 0;               // of where its object stands and how large it is
  bool _isPlaced = false;
  mutable Parts _parts;
};

// A point of the screen in the object's own coordinates, on the rectangle's plane. None without a camera, and when the
// line of sight does not meet the plane or the object is scaled to nothing.
std::optional<Vector2> ScreenToLocal(const RectTransform& rectangle, const Vector2& screenPoint, const Camera* camera);
