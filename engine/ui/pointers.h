// Brings what fingers do on the elements of canvases to the components that want to hear of it: those of the topmost
// element that was hit, else of its nearest parent that has any. A component derives from the handlers that it needs.
// A part of the App; its calls come before all frame calls.
#pragma once

#include <optional>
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
  virtual void OnChosen(bool) {}  // by the tab key, or not any more
};

class ClickHandler {
 public:
  virtual ~ClickHandler() = default;
  virtual void OnClick(const Pointer&) = 0;  // pressed and released, and not dragged
  virtual void OnSubmit() {}                 // the same by a key: see Pointers::Submit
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

  // Clicks the object by a key, but only where a finger on its middle would: not through what lies over it, nor where
  // no input is taken. Each frame has one such click, so that what is seen next does not get the same press of the key.
  // Tells whether there was anybody to be clicked.
  bool Submit(SceneObject& object);
  // Where a finger would click the object itself: its middle, unless that is covered or beside the screen.
  std::optional<Vector2> Reach(SceneObject& object) const;

  // The enter key goes to it: at once if the player has chosen it with the tab key, which leads through all that can be
  // clicked, from the upper left; else when nobody else has used that.
  void Focus(SceneObject* object) { Focus(object, false); }
  SceneObject* Focused() const { return _focused.Get(); }

 private:
  using Handlers = std::vector<Ref<Component>>;
  struct Touching {
    Pointer pointer;
    Handlers pressed, clicked, dragged;
    bool isDragging = false;
  };
  void Update();
  void Focus(SceneObject* object, bool isChosen);
  void ChooseNext(int step);
  void SubmitFocused();
  void Begin(Touching& touching);
  void Move(Touching& touching);
  void End(Touching& touching, bool isCancelled);
  Handlers ClickedAt(const Vector2& position) const;

  App& _app;
  Input& _input;
  Canvases& _canvases;
  std::vector<Touching> _touching;
  Ref<SceneObject> _focused;
  bool _isChosen = false;
  int _submittedAt = -1;  // number of the frame
};
