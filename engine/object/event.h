// Callbacks, and events that call them. Both hold their targets weakly: a target that is gone is not called.
#pragma once

#include <exception>
#include <functional>
#include <memory>
#include <string>
#include <type_traits>
#include <vector>

#include "engine/object/ref.h"

// A member function of a target, or a lambda with an owner. Callbacks are equal if target and function are; a lambda
// equals only copies of itself.
template <class... A>
class Callback {
 public:
  Callback() = default;
  Callback(std::nullptr_t) {}
  template <class T, class F>
  requires(std::is_invocable_v<F, T&, A...>&& std::is_member_function_pointer_v<F>) Callback(T* target, F operation)
      : _bound(std::make_shared<Operation<T, F>>(target, operation)) {}
  template <class T, class F>
  requires(std::is_invocable_v<F, A...> && !std::is_member_pointer_v<F>) Callback(T* owner, F lambda)
      : _bound(std::make_shared<Lambda>(ReferableOf(owner), std::move(lambda))) {}

  // Does nothing if it is empty or its target is gone.
  void operator()(A... arguments) const {
    if (auto bound = _bound; bound && bound->IsAlive()) bound->Call(arguments...);
  }
  explicit operator bool() const { return _bound != nullptr; }  // set, whether or not the target is alive
  bool IsAlive() const { return _bound && _bound->IsAlive(); }
  Referable* Target() const { return _bound ? _bound->Target() : nullptr; }
  bool operator==(const Callback& other) const {
    return _bound == other._bound || (_bound && other._bound && _bound->Equals(*other._bound));
  }

 private:
  struct Bound {
    virtual ~Bound() = default;
    virtual Referable* Target() const = 0;  // null once it is gone
    bool IsAlive() const { return Target(); }
    virtual void Call(A... arguments) = 0;
    virtual bool Equals(const Bound&) const { return false; }
  };
  template <class T, class F>
  struct Operation : Bound {
    Operation(T* target, F operation) : target(target), operation(operation) {}
    Referable* Target() const override { return ReferableOf(target.Get()); }
    void Call(A... arguments) override { (target.Get()->*operation)(arguments...); }
    bool Equals(const Bound& other) const override {
      auto* same = dynamic_cast<const Operation*>(&other);
      return same && same->target == target && same->operation == operation;
    }
    Ref<T> target;
    F operation;
  };
  struct Lambda : Bound {
    Lambda(Referable* owner, std::function<void(A...)> call) : owner(owner), call(std::move(call)) {}
    Referable* Target() const override { return owner.Get(); }
    void Call(A... arguments) override { call(arguments...); }
    Ref<Referable> owner;
    std::function<void(A...)> call;
  };
  std::shared_ptr<Bound> _bound;
};

// The name for log lines: that of the scene object, or the type if there is none.
std::string NameInLog(const Referable* thing);
// Logs an exception that game code threw, in the current App.
void ReportException(std::exception_ptr error, const char* where, const Referable* thrower = nullptr);

// An ordered list of callbacks, which may change while it runs.
template <class... A>
class Event {
 public:
  void Add(Callback<A...> callback) { _callbacks.push_back(std::move(callback)); }
  template <class T, class F>
  void Add(T* target, F operation) {
    Add(Callback<A...>(target, operation));
  }
  // Removes only the last occurrence.
  void Remove(const Callback<A...>& callback) {
    for (size_t i = _callbacks.size(); i-- > 0;) {
      if (_callbacks[i] == callback) {
        _callbacks.erase(_callbacks.begin() + static_cast<ptrdiff_t>(i));
        return;
      }
    }
  }
  template <class T, class F>
  void Remove(T* target, F operation) {
    Remove(Callback<A...>(target, operation));
  }
  void Set(Callback<A...> callback) {
    _callbacks.clear();
    if (callback) Add(std::move(callback));
  }
  void Clear() { _callbacks.clear(); }
  bool IsEmpty() const { return _callbacks.empty(); }

  // Iterates over a copy of the list: callbacks removed meanwhile are still called this time, added ones are not.
  void operator()(A... arguments) const { Run(_callbacks, arguments...); }

 protected:
  static void Run(const std::vector<Callback<A...>> callbacks, A... arguments) {
    for (const auto& callback : callbacks) {
      try {
        callback(arguments...);
      } catch (...) {
        ReportException(std::current_exception(), "event", callback.Target());
      }
    }
  }

  std::vector<Callback<A...>> _callbacks;
};

// An event whose first callbacks come from content. Clear and Set do not touch these.
template <class... A>
class WiredEvent : public Event<A...> {
 public:
  int WiredCount() const { return static_cast<int>(_wired.size()); }
  void SetWired(std::vector<Callback<A...>> callbacks) { _wired = std::move(callbacks); }
  bool IsEmpty() const { return _wired.empty() && Event<A...>::IsEmpty(); }

  void operator()(A... arguments) const {
    auto callbacks = _wired;
    callbacks.insert(callbacks.end(), this->_callbacks.begin(), this->_callbacks.end());
    this->Run(std::move(callbacks), arguments...);
  }

 private:
  std::vector<Callback<A...>> _wired;
};
