#include "engine/ui/double_press.h"

#include <algorithm>

#include "engine/input/gestures.h"
#include "engine/input/input.h"
#include "engine/object/app.h"
#include "engine/object/scene_object.h"
#include "engine/ui/pointers.h"

namespace {

constexpr double MaxSeconds = 0.4;  // from the end of the first press to the beginning of the second one
constexpr double KeyPress = 0.1;    // seconds for which a key is held; it clicks at once

uint32_t BitOf(Key key) { return 1u << static_cast<int>(key); }

bool TakesEarlyPresses(const SceneObject& element) {
  const auto handlers = element.FindAll<PressHandler>();
  return std::ranges::any_of(handlers, [](const PressHandler* one) { return one->TakesEarlyFingers(); });
}

}  // namespace

DoublePress::DoublePress(App& app) : _app(app), _input(app.Part<Input>()), _gestures(app.Part<Gestures>()) {
  app.At(
      Phase::Messages, [this] { BeginFrame(); }, -850);  // before the presses of the frame
}

void DoublePress::BeginFrame() {
  // What a press has revealed is seen only from now on, however long that frame took. Before, nobody could aim at it.
  if (_frame == _app.clock.FrameCount() - 1) _time += _app.clock.UnscaledDelta();
}

void DoublePress::BeginAt(const Vector2& place, SceneObject* element) {
  Begin(element, _app.clock.RealNow(), place, 0);
}

void DoublePress::BeginByKeys(SceneObject* element) {
  Begin(element, _app.clock.RealNow() + KeyPress, {}, PressedKeys());
}

void DoublePress::BeginByKey(Key key) { Begin(nullptr, _app.clock.RealNow() + KeyPress, {}, BitOf(key)); }

void DoublePress::Begin(SceneObject* element, double time, std::optional<Vector2> place, uint32_t keys) {
  // Elements for early presses reveal nothing. Players press them until the next button appears there.
  if (element && TakesEarlyPresses(*element)) return;
  _element = element;
  _frame = _app.clock.FrameCount();
  _time = time;
  _place = place;
  _keys = keys;
}

bool DoublePress::IsSecondAt(const Vector2& place, double time) const {
  const float scatter = 3 * _gestures.TapDistance();  // a thumb comes down again up to some millimetres away
  return _place && time - _time < MaxSeconds && Distance(place, *_place) < scatter;
}

bool DoublePress::IsSecondByKeys() const {
  return (PressedKeys() & _keys) && _app.clock.RealNow() - _time < MaxSeconds;
}

bool DoublePress::MayReach(const SceneObject& element) const {
  return _element.Get() == &element || TakesEarlyPresses(element);
}

uint32_t DoublePress::PressedKeys() const {
  uint32_t keys = 0;
  for (int i = 0; i < static_cast<int>(Key::Count); ++i) {
    const auto key = static_cast<Key>(i);
    if (_input.WasPressed(key)) keys |= BitOf(key);
  }
  return keys;
}
