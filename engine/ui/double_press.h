// Recognises double presses, of fingers and of keys. Their second press never reaches another element than the first
// one, which may have revealed something at the same place or for the same key. A part of the App.
#pragma once

#include <cstdint>
#include <optional>

#include "engine/math/vector.h"
#include "engine/object/ref.h"

class App;
class Gestures;
class Input;
enum class Key;
class SceneObject;

class DoublePress {
 public:
  explicit DoublePress(App& app);

  // Remember a press that may be the first of two. The element is null if it has gone.
  void BeginAt(const Vector2& place, SceneObject* element);
  void BeginByKeys(SceneObject* element);  // by those of this frame
  void BeginByKey(Key key);                // it has clicked no element, but has ended a text or led back
  void ForgetKeys() { _keys = 0; }

  bool IsSecondAt(const Vector2& place, double time) const;
  bool IsSecondByKeys() const;
  bool MayReach(const SceneObject& element) const;  // the second press

 private:
  void BeginFrame();
  void Begin(SceneObject* element, double time, std::optional<Vector2> place, uint32_t keys);
  uint32_t PressedKeys() const;  // in this frame

  App& _app;
  Input& _input;
  Gestures& _gestures;
  // Of the first press:
  Ref<SceneObject> _element;
  int _frame = -1;  // its number
  double _time = 0;
  std::optional<Vector2> _place;  // empty: by keys
  uint32_t _keys = 0;             // a bit for each
};
