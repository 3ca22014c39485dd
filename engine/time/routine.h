// Routines: functions that run across frames. A routine belongs to the component that started it (Component::Start) and
// ends with that component's object.
//
//   Routine Siren::Wail(int times) {
//     while (times-- > 0) {
//       Blow();
//       co_await Seconds(0.5);
//     }
//   }
//
// Parameters are taken by value, for the caller's own variables are gone after the first wait. A member function of the
// component itself is safe; a capturing lambda must not be a routine.
#pragma once

#include <coroutine>
#include <exception>
#include <functional>
#include <memory>
#include <string>
#include <utility>

struct RoutineState;

// Harmless after the end of its routine. None by default.
class RoutineHandle {
 public:
  RoutineHandle() = default;
  explicit RoutineHandle(std::shared_ptr<RoutineState> state) : _state(std::move(state)) {}
  bool IsRunning() const;
  explicit operator bool() const { return IsRunning(); }
  bool operator==(const RoutineHandle&) const = default;

 private:
  friend class RoutineRunner;
  std::shared_ptr<RoutineState> _state;
};

// What a routine waits for: a plain value that many routines may share.
struct Wait {
  enum class Kind { Frame, Seconds, RealSeconds, EndOfFrame, Step, Until, Routine };
  Kind kind = Kind::Frame;
  double seconds = 0;
  std::function<bool()> condition = nullptr;
  RoutineHandle routine = {};
};

inline Wait NextFrame() { return {}; }
inline Wait Seconds(double gameSeconds) { return {.kind = Wait::Kind::Seconds, .seconds = gameSeconds}; }
inline Wait RealSeconds(double seconds) { return {.kind = Wait::Kind::RealSeconds, .seconds = seconds}; }
inline Wait EndOfFrame() { return {.kind = Wait::Kind::EndOfFrame}; }
inline Wait NextStep() { return {.kind = Wait::Kind::Step}; }  // after the contact calls of the next simulation
// Asked once a frame, for the first time in the next one.
inline Wait Until(std::function<bool()> condition) {
  return {.kind = Wait::Kind::Until, .condition = std::move(condition)};
}
inline Wait EndOf(RoutineHandle routine) { return {.kind = Wait::Kind::Routine, .routine = std::move(routine)}; }

// What a routine function returns. Awaited by `co_await Other(...)`, it is part of the caller and stops with it.
class Routine {
 public:
  struct promise_type;
  using Handle = std::coroutine_handle<promise_type>;

  explicit Routine(Handle handle) : _handle(handle) {}
  Routine(Routine&& other) noexcept : _handle(std::exchange(other._handle, nullptr)) {}
  Routine& operator=(Routine&&) = delete;
  ~Routine() {
    if (_handle) _handle.destroy();
  }

  struct WaitAwaiter {
    Wait wait;
    bool await_ready() const { return false; }
    void await_suspend(Handle handle);
    void await_resume() const {}
  };
  struct CallAwaiter {
    Handle inner;
    bool await_ready() const { return !inner || inner.done(); }
    std::coroutine_handle<> await_suspend(Handle caller);
    void await_resume() const;  // passes on what the inner routine threw
    ~CallAwaiter() {
      if (inner) inner.destroy();
    }
  };

 private:
  friend class RoutineRunner;
  friend struct promise_type;
  Handle _handle;
};

struct Routine::promise_type {
  struct FinalAwaiter {
    bool await_ready() const noexcept { return false; }
    std::coroutine_handle<> await_suspend(Handle handle) const noexcept;
    void await_resume() const noexcept {}
  };

  Routine get_return_object() { return Routine(Handle::from_promise(*this)); }
  std::suspend_always initial_suspend() const noexcept { return {}; }
  FinalAwaiter final_suspend() const noexcept { return {}; }
  void return_void() const {}
  void unhandled_exception() { error = std::current_exception(); }
  WaitAwaiter await_transform(Wait wait) { return {std::move(wait)}; }
  WaitAwaiter await_transform(RoutineHandle routine) { return {EndOf(std::move(routine))}; }
  CallAwaiter await_transform(Routine routine) { return {std::exchange(routine._handle, nullptr)}; }

  RoutineState* state = nullptr;  // of the started routine that this one is part of
  Handle caller = nullptr;
  std::exception_ptr error;
};

class Clock;
class Log;

// All running routines of one App. Owners are known by address alone; the object layer ends their routines with them.
class RoutineRunner {
 public:
  RoutineRunner(const Clock& clock, Log& log);
  ~RoutineRunner();

  // Runs the routine to its first wait. `name` stands in log lines about it.
  RoutineHandle Start(Routine routine, const void* owner, std::string name);
  // A routine that stops itself runs on to its next wait.
  void Stop(const RoutineHandle& routine);
  void StopAll(const void* owner);

  // The places in a frame where routines wake.
  void RunFrame();
  void RunStep();
  void RunEndOfFrame();

 private:
  struct Lists;
  std::unique_ptr<Lists> _lists;
};
