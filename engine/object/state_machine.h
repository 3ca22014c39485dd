// Hierarchical state machine: states with their permitted transitions, and actions on entry and exit. A state may be a
// substate of another, its super-state, which handles the triggers that it does not handle itself. States can be
// configured at any time, and in several places:
//
//   machine.Configure(States::Game).SubstateOf(States::Connected).Permit(Triggers::GoMain, States::Menu)
//       .OnEntry([this] { ShowHud(); });
#pragma once

#include <functional>
#include <map>
#include <optional>
#include <utility>
#include <vector>

template <class State, class Trigger>
class StateMachine {
 public:
  using Action = std::function<void()>;

  class Configuration {
    struct Step {
      std::optional<Trigger> trigger;  // empty: any trigger
      Action action;
    };

   public:
    Configuration& Permit(Trigger trigger, State destination) {
      _destinations.insert_or_assign(trigger, destination);
      return *this;
    }
    Configuration& OnEntry(Action action) {
      _entryActions.push_back({std::nullopt, std::move(action)});
      return *this;
    }
    // Runs only if that trigger led here. All entry actions run in the order in which they were added.
    Configuration& OnEntryFrom(Trigger trigger, Action action) {
      _entryActions.push_back({trigger, std::move(action)});
      return *this;
    }
    Configuration& OnExit(Action action) {
      _exitActions.push_back({std::nullopt, std::move(action)});
      return *this;
    }
    Configuration& SubstateOf(State state) {
      _superState = state;
      return *this;
    }

   private:
    friend class StateMachine;
    std::map<Trigger, State> _destinations;
    std::vector<Step> _entryActions, _exitActions;
    std::optional<State> _superState;
  };

  explicit StateMachine(State initial) : _state(initial) {}

  Configuration& Configure(State state) { return _states[state]; }
  // Called for triggers that neither the state nor a super-state handles.
  void SetUnhandled(std::function<void(State, Trigger)> handler) { _unhandled = std::move(handler); }

  State Current() const { return _state; }
  bool IsIn(State state) const { return IsInside(_state, state); }

  // An action may fire another trigger, which is processed at once, before the remaining actions.
  void Fire(Trigger trigger) {
    for (std::optional<State> handler = _state; handler; handler = SuperStateOf(*handler)) {
      const auto& destinations = _states[*handler]._destinations;
      if (auto found = destinations.find(trigger); found != destinations.end()) return Change(found->second, trigger);
    }
    if (_unhandled) _unhandled(_state, trigger);
  }

 private:
  std::optional<State> SuperStateOf(State state) const {
    const auto found = _states.find(state);
    return found == _states.end() ? std::nullopt : found->second._superState;
  }
  bool IsInside(std::optional<State> inner, State outer) const {
    while (inner && *inner != outer) inner = SuperStateOf(*inner);
    return inner.has_value();
  }

  // Common super-states of the old and the new state are neither left nor entered. A transition to the same state
  // leaves and enters it.
  void Change(State destination, Trigger trigger) {
    const State source = _state;
    for (State state : ChangingAround(source, destination)) RunAll(_states[state]._exitActions, trigger);
    _state = destination;
    const std::vector<State> entered = ChangingAround(destination, source);
    for (auto state = entered.rbegin(); state != entered.rend(); ++state)
      RunAll(_states[*state]._entryActions, trigger);
  }
  // The state and its super-states, from the inside out, up to the first that also contains the other state.
  std::vector<State> ChangingAround(State state, State other) const {
    std::vector<State> changing;
    if (state == other) return {state};
    for (std::optional<State> one = state; one && !IsInside(other, *one); one = SuperStateOf(*one)) {
      changing.push_back(*one);
    }
    return changing;
  }
  static void RunAll(const std::vector<typename Configuration::Step>& steps, Trigger trigger) {
    for (size_t i = 0; i < steps.size(); ++i) {
      const auto step = steps[i];  // a copy, as the action may add further steps
      if (!step.trigger || *step.trigger == trigger) step.action();
    }
  }

  std::map<State, Configuration> _states;
  std::function<void(State, Trigger)> _unhandled;
  State _state;
};
