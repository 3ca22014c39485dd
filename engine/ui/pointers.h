// Brings what fingers do on the elements of canvases to the components that want to hear of it: those of the topmost
// element that was hit, else of its nearest parent that has any. A component derives from the handlers that it needs.
// A part of the App; its calls come before all frame calls.
#pragma once

#include <vector>

#include "engine/math/vector.h"
#include "engine/object/component.h"

class App;
class Canvases;
class Input;

struct Pointer {
  int finger = 0;
  Vector2 position, movement;  // in pixels; the movement since the frame before
  Vector2 pressedAt;
};

class PressHandler {
 public:
  virtual ~PressHandler() = default;
  virtual void OnPress(const Pointer&) = 0;
  // Comes to whoever got the press, wherever the finger is by then, and also when the element was hidden meanwhile.
  virtual void OnRelease(const Pointer&) = 0;
};

class ClickHandler {
 public:
  virtual ~ClickHandler() = default;
  virtual void OnClick(const Pointer&) = 0;  // pressed and released, and not dragged
  virtual void OnSubmit() {}                 // the enter key, on the element that was touched last
};

class DragHandler {
 public:
  virtual ~DragHandler() = default;
  static constexpr float Threshold = 10;  // pixels of movement with which a drag begins
  // A finger is on it or on something within, whatever becomes of that: what glides stops under it. Letting go comes
  // always, and last.
  virtual void OnHold(const Pointer&) {}
  virtual void OnLetGo(const Pointer&) {}
  virtual void OnDragBegin(const Pointer&) {}
  virtual void OnDrag(const Pointer&) = 0;
  virtual void OnDragEnd(const Pointer&) {}
};

class Pointers {
 public:
  explicit Pointers(App& app);

  void Focus(SceneObject* object) { _focused = object; }  // which the enter key goes to
  SceneObject* Focused() const { return _focused.Get(); }

 private:
  using Handlers = std::vector<Ref<Component>>;
  struct Touching {
    Pointer pointer;
    Handlers pressed, clicked, dragged;
    bool isDragging = false;
  };
  void Update();
  void Begin(Touching& touching);
  void Move(Touching& touching);
  void End(Touching& touching, bool isCancelled);
  Handlers ClickedAt(const Vector2& position) const;

  Input& _input;
  Canvases& _canvases;
  std::vector<Touching> _touching;
  Ref<SceneObject> _focused;
};
