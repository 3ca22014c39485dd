// The rectangle of an object on a canvas, relative to its parent's, in units of the canvas.
//
// The object's position is the rectangle's pivot. Moving its Transform changes the anchored position, and the other way
// round. What is read here is always up to date, also below inactive parents. The Transform is updated when this is
// read, and otherwise in the next frame.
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

// A component that influences the size of its object.
class SizeRule {
 public:
  virtual ~SizeRule() = default;
  virtual void Apply(Vector2& size) const = 0;
};

class RectTransform final : public Component {
 public:
  static void Describe(Description& d);

  // Points of the parent's rectangle to which its corners are attached: (0, 0) is the bottom left, (1, 1) the top
  // right. Without a parent rectangle, all of them are the parent's position. A Layout overrides the anchors, and
  // anchored positions are relative to the place that it assigns.
  const Vector2& AnchorMin() const { return _anchorMin; }
  const Vector2& AnchorMax() const { return _anchorMax; }
  void SetAnchors(const Vector2& min, const Vector2& max);
  const Vector2& Pivot() const { return _pivot; }  // the part of its rectangle that is at the object's position
  void SetPivot(const Vector2& pivot);
  Vector2 AnchoredPosition() const;  // of the pivot, relative to the same point between the anchors
  void SetAnchoredPosition(const Vector2& position);
  const Vector2& SizeDelta() const { return _sizeDelta; }  // its size minus the distance between the anchors
  void SetSizeDelta(const Vector2& size);

  const Vector2& Size() const { return Update(), _size; }
  const Vector2& Min() const { return Update(), _min; }  // the bottom left corner, in the object's own coordinates
  Vector2 Middle() const { return Min() + _size / 2; }
  bool Contains(const Vector2& local) const;
  Vector2 WantedSize(float width = 0) const;  // preferred size; or for a given width

  void Update() const;  // updates the rectangle and the Transform, those of its parents first

  void OnCreate() override;
  void OnEnable() override { Resized(); }
  void OnDisable() override { Resized(); }
  void OnMoved() override;
  void OnChildrenChanged() override { Resized(); }

 private:
  friend class Canvas;
  // Other components of its object, looked up once.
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
  void Resized();  // to be called after changes that affect sizes and positions
  void Place();

  Vector2 _anchorMin{0.5f, 0.5f}, _anchorMax{0.5f, 0.5f}, _pivot{0.5f, 0.5f};
  Vector2 _anchored, _sizeDelta{100, 100};
  Vector2 _size, _min;
  Vector2 _slotMin, _slotSize;    // assigned by the parent's layout, in the parent's coordinates
  const void* _slotOf = nullptr;  // that parent
  int _slotAt = 0;                // change counter of Canvases at that time
  Vector2 _origin;                // the local position from which the anchored one counts
  Vector2 _placed;  // the local position that belongs to _anchored; if it differs, the Transform was moved since
  const void* _parent = nullptr;  // for which it was placed
  int _upToDateAt = 0;            // change counter of Canvases at that time
  int _changes = 0;               // counts changes of its position and size
  bool _isPlaced = false;
  mutable Parts _parts;
};

// Converts a point of the screen to the object's own coordinates, on the rectangle's plane. Empty without a camera, if
// the line of sight misses the plane, or if the object is scaled to nothing.
std::optional<Vector2> ScreenToLocal(const RectTransform& rectangle, const Vector2& screenPoint, const Camera* camera);
