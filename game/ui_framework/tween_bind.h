// A value for a view, with the choice whether the view jumps to it or tweens to it. Plain values are shown at once.
#pragma once

#include <utility>

template <class T>
struct TweenBind {
  T value{};
  bool tween = false;
  float length = 1;  // seconds; some views use a duration of their own

  TweenBind() = default;
  TweenBind(T value) : value(std::move(value)) {}
  static TweenBind Get(T value, bool tween, float length = 1) {
    TweenBind made(std::move(value));
    made.tween = tween;
    made.length = length;
    return made;
  }
  operator const T&() const { return value; }
};

namespace BindUtils {
template <class T>
::TweenBind<T> TweenBind(T value, bool tween, float length = 1) {
  return ::TweenBind<T>::Get(std::move(value), tween, length);
}
}  // namespace BindUtils
