// Values that run to an end over time, and sequences of such runs and of calls. A part of the App:
//
//   auto& tweens = app.Part<Tweens>();
//   tweens.Move(transform, target, 2).Ease(Ease::OutExpo).Unscaled().OnComplete(this, &Gate::OnOpen);
//   tweens.To(this, [this] { return _glow; }, [this](float glow) { _glow = glow; }, 1, 0.5f).Id("glow");
//   tweens.Sequence(this).Interval(1.5f).Call(this, &Gate::Close).Insert(0, tweens.Scale(transform, {1, 2, 1}, 1));
//   tweens.Spin(transform, {0, 360, 0}, 3).Ease(Ease::Linear).Loop(Tween::Endless);
//   tweens.Sequence("clock").Call(this, &Clock::Tick).Interval(1).Loop(Tween::Endless);
//
// All run by themselves from the next frame on, also while their object is inactive. They end in silence, completing
// and calling nothing, when they are killed and when their target or an object given as id is gone.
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

// How each round of a value but the first begins: anew, from its end back and forth again, or from where it has come
// to.
enum class Loops { Restart, Yoyo, Incremental };
const EnumMembers& MembersOf(Loops);

// A number, a text or an object; many tweens may share one. An object owns what carries it as id.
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

// A tween or sequence that was started, with its settings, to be made before it begins to run. Harmless after its end.
// None by default.
class Tween {
 public:
  Tween() = default;

  Tween& Ease(::Ease ease, const Flashes& flashes = {});  // OutQuad unless said
  Tween& Ease(const Curve& curve);                        // over the fraction of the time, 0 to 1
  Tween& Delay(float seconds);
  Tween& AtSpeed(bool on = true);   // the duration given is a speed instead: units, or degrees, per second
  Tween& Unscaled(bool on = true);  // a part of a sequence keeps to the time of the sequence
  // So many rounds in all, after one delay; each round of a sequence begins anew. Endless runs until it is killed.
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

// Its parts keep to their places in time, however late a frame comes.
class TweenSequence : public Tween {
 public:
  TweenSequence() = default;

  // One after the other.
  TweenSequence& Interval(float seconds);
  TweenSequence& Call(Callback<> callback);
  template <class T, class F>
  TweenSequence& Call(T* target, F operation) {
    return Call(Callback<>(target, operation));
  }
  TweenSequence& Append(const Tween& tween);
  // Beside the others, from that moment of the sequence on. What is added next comes after the end of all.
  TweenSequence& Insert(float seconds, const Tween& tween);

 private:
  friend class Tweens;
  using Tween::Tween;
};

class Tweens {
 public:
  explicit Tweens(App& app);
  ~Tweens();

  // What the getter gives at the start runs to the end value: a float, a vector, a colour or a rotation. The target is
  // the object that the two work on. Without one they must capture nothing, as for the time scale of the current App.
  template <class G, class S, class T = std::decay_t<std::invoke_result_t<G>>>
  Tween To(Ref<Referable> target, G get, S set, std::type_identity_t<T> end, float duration) {
    return Start(std::move(target), RunOf<T>(std::move(get), std::move(set), end), duration);
  }
  template <class G, class S, class T = std::decay_t<std::invoke_result_t<G>>>
  requires(std::is_empty_v<G>&& std::is_empty_v<S>) Tween
      To(G get, S set, std::type_identity_t<T> end, float duration) {
    return Start(RunOf<T>(std::move(get), std::move(set), end), duration);
  }
  // Whole numbers: each step tells the previous and the new one, as long as there is whom to tell.
  Tween Count(int start, int end, float duration, Callback<int, int> step);

  Tween Move(Transform& transform, const Vector3& position, float duration);  // in the world
  Tween Scale(Transform& transform, const Vector3& scale, float duration);
  Tween Rotate(Transform& transform, const Quaternion& rotation, float duration);  // in the world, the shortest way
  Tween RotateLocal(Transform& transform, const Quaternion& rotation, float duration);
  // By so many degrees about the axes, also whole turns; the second for what has a rotation of its own.
  Tween Spin(Transform& transform, const Vector3& degrees, float duration);  // the world's axes
  Tween Spin(Ref<Referable> target, std::function<Quaternion()> get, std::function<void(const Quaternion&)> set,
             const Vector3& degrees, float duration);
  // Swings the scale out by the strength, ever less, and ends as it was. Punches that overlap add up.
  Tween Punch(Transform& transform, const Vector3& strength, float duration, int swings = 3);

  TweenSequence Sequence(TweenId id = {});

  // Of all that carry the id, parts of sequences included; an object also stands for the tweens of which it, or its
  // transform, is the target.
  void Kill(const TweenId& id);
  void KillAll();
  bool IsRunning(const TweenId& id) const;  // also during a delay

 private:
  // A run from its start value on: how far it is, for speeds, and what sets the value at a place (0 start, 1 end, and
  // further on in later rounds).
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
