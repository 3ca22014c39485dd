// Tweens: animate values over time, alone or in sequences with pauses and calls. A part of App:
//
//   auto& tweens = app.Part<Tweens>();
//   tweens.Move(transform, target, 2).Ease(Ease::OutExpo).Unscaled().OnComplete(this, &Gate::OnOpen);
//   tweens.To(this, [this] { return _glow; }, [this](float glow) { _glow = glow; }, 1, 0.5f).Id("glow");
//   tweens.Sequence(this).Interval(1.5f).Call(this, &Gate::Close).Insert(0, tweens.Scale(transform, {1, 2, 1}, 1));
//   tweens.Spin(transform, {0, 360, 0}, 3).Ease(Ease::Linear).Loop(Tween::Endless);
//   tweens.Sequence("clock").Call(this, &Clock::Tick).Interval(1).Loop(Tween::Endless);
//
// Tweens start in the next frame and also run while their object is inactive. They stop without OnComplete or any other
// call when they are killed, or when their target or the object that is their id is gone.
#pragma once

#include <cmath>
#include <functional>
#include <memory>
#include <string>
#include <type_traits>
#include <variant>
#include <vector>

#include "engine/math/colour.h"
#include "engine/math/quaternion.h"
#include "engine/math/vector.h"
#include "engine/object/event.h"
#include "engine/object/ref.h"
#include "engine/time/ease.h"

class App;
class Curve;
class Transform;
struct TweenState;

// How a value continues after each round: from its start again, back and forth, or onwards from where it is.
enum class Loops { Restart, Yoyo, Incremental };
const EnumMembers& MembersOf(Loops);

// A number, a text or an object; many tweens may share one. Tweens that have an object as id end with it.
class TweenId {
 public:
  TweenId() = default;
  TweenId(int number) : _id(number) {}
  TweenId(const char* text) : _id(std::string(text)) {}
  TweenId(std::string text) : _id(std::move(text)) {}
  TweenId(Referable* object);  // a transform stands for its scene object
  TweenId(const Ref<Referable>& object);

  const Ref<Referable>* Object() const { return std::get_if<Ref<Referable>>(&_id); }
  explicit operator bool() const { return _id.index() != 0; }
  bool operator==(const TweenId&) const = default;
  size_t Hash() const { return std::hash<decltype(_id)>()(_id); }

 private:
  std::variant<std::monostate, int, std::string, Ref<Referable>> _id;
};

// Handle of a tween or sequence. Change the settings before it starts to run in the next frame. Safe to use after its
// end. Empty by default.
class Tween {
 public:
  Tween() = default;

  Tween& Ease(::Ease ease, const Flashes& flashes = {});  // OutQuad by default
  Tween& Ease(const Curve& curve);                        // over the fraction of the time, 0 to 1
  Tween& Delay(float seconds);
  Tween& AtSpeed(bool on = true);   // the duration is a speed: units, or degrees, per second
  Tween& Unscaled(bool on = true);  // ignored for parts of a sequence
  // The number of rounds, after a single delay. Sequences always restart. Endless runs until it is killed.
  static constexpr int Endless = -1;
  Tween& Loop(int rounds, Loops kind = Loops::Restart);
  Tween& Id(TweenId id);
  Tween& OnComplete(Callback<> callback);
  template <class T, class F>
  Tween& OnComplete(T* target, F operation) {
    return OnComplete(Callback<>(target, operation));
  }

  bool IsRunning() const;  // also during its delay
  void Kill();

 protected:
  friend class Tweens;
  friend class TweenSequence;
  explicit Tween(std::shared_ptr<TweenState> state) : _state(std::move(state)) {}
  std::shared_ptr<TweenState> _state;
};

// A sequence of tweens, pauses and calls. Its parts keep their timing, even in a late frame.
class TweenSequence : public Tween {
 public:
  TweenSequence() = default;

  // Adds a part that starts when all parts added before it are over.
  TweenSequence& Interval(float seconds);
  TweenSequence& Call(Callback<> callback);
  template <class T, class F>
  TweenSequence& Call(T* target, F operation) {
    return Call(Callback<>(target, operation));
  }
  TweenSequence& Append(const Tween& tween);
  // Adds a part that starts at that time of the sequence, parallel to the others.
  TweenSequence& Insert(float seconds, const Tween& tween);

 private:
  friend class Tweens;
  using Tween::Tween;
};

class Tweens {
 public:
  explicit Tweens(App& app);
  ~Tweens();

  // Animates a float, a vector, a colour or a rotation, from the getter's value at the start to the end value. The
  // target is the object that getter and setter work on. Without a target they must not capture anything, as for the
  // time scale of the current App.
  template <class G, class S, class T = std::decay_t<std::invoke_result_t<G>>>
  Tween To(Ref<Referable> target, G get, S set, std::type_identity_t<T> end, float duration) {
    return Start(std::move(target), RunOf<T>(std::move(get), std::move(set), end), duration);
  }
  template <class G, class S, class T = std::decay_t<std::invoke_result_t<G>>>
  requires(std::is_empty_v<G>&& std::is_empty_v<S>) Tween
      To(G get, S set, std::type_identity_t<T> end, float duration) {
    return Start(RunOf<T>(std::move(get), std::move(set), end), duration);
  }
  // Animates an integer. The callback gets the previous number and the new one, as long as its target exists.
  Tween Count(int start, int end, float duration, Callback<int, int> step);

  Tween Move(Transform& transform, const Vector3& position, float duration);  // in world space
  Tween Scale(Transform& transform, const Vector3& scale, float duration);
  Tween Rotate(Transform& transform, const Quaternion& rotation, float duration);  // in world space, the shortest way
  Tween RotateLocal(Transform& transform, const Quaternion& rotation, float duration);
  // Rotates by these angles about the axes, also by more than 360 degrees. The second one is for rotations that are not
  // a Transform's.
  Tween Spin(Transform& transform, const Vector3& degrees, float duration);  // world axes
  Tween Spin(Ref<Referable> target, std::function<Quaternion()> get, std::function<void(const Quaternion&)> set,
             const Vector3& degrees, float duration);
  // Damped oscillation of the scale, which ends as it was. Overlapping punches add up.
  Tween Punch(Transform& transform, const Vector3& strength, float duration, int swings = 3);

  TweenSequence Sequence(TweenId id = {});

  // Kill and IsRunning find all tweens with this id, including parts of sequences. For an object, they also find the
  // tweens that have it, or its transform, as their target.
  void Kill(const TweenId& id);
  void KillAll();
  bool IsRunning(const TweenId& id) const;  // also during a delay

 private:
  // A value whose animation has started: its distance, for speeds, and a function that sets it for a progress (0 at the
  // start, 1 at the end, more in later rounds).
  struct Run {
    float distance;
    std::function<void(double)> set;
  };
  friend struct TweenState;
  friend class Tween;

  template <class T, class G, class S>
  static std::function<Run()> RunOf(G get, S set, T end);
  Tween Start(std::function<Run()> begin, float duration);
  Tween Start(Ref<Referable> target, std::function<Run()> begin, float duration);
  void Update();
  void Note(const TweenId& id, const std::shared_ptr<TweenState>& tween);
  template <class F>
  bool FindCarrier(const TweenId& id, F accepts) const;

  App& _app;
  std::vector<std::shared_ptr<TweenState>> _running;  // in the order in which they were made
  struct Index;
  std::unique_ptr<Index> _index;
};

template <class T>
float DistanceOf(const T& start, const T& end) {
  if constexpr (std::is_same_v<T, Quaternion>) {
    return Angle(start, end);
  } else if constexpr (std::is_arithmetic_v<T>) {
    return std::fabs(end - start);
  } else if constexpr (std::is_same_v<T, Colour>) {
    return std::hypot(std::hypot(end.r - start.r, end.g - start.g), std::hypot(end.b - start.b, end.a - start.a));
  } else {
    return Distance(start, end);
  }
}
template <class T>
T PlaceBetween(const T& start, const T& end, float place) {
  if constexpr (std::is_same_v<T, Quaternion>) {
    return SlerpUnclamped(start, end, place);  // the shortest way
  } else {
    return LerpUnclamped(start, end, place);
  }
}

template <class T, class G, class S>
std::function<Tweens::Run()> Tweens::RunOf(G get, S set, T end) {
  static_assert(!std::is_integral_v<T>, "whole numbers run by Count");
  return [get = std::move(get), set = std::move(set), end]() -> Run {
    const T start = get();
    return {DistanceOf(start, end),
            [set, start, end](double place) { set(PlaceBetween(start, end, static_cast<float>(place))); }};
  };
}
