// Components that raise events when something happens to their object.
#pragma once

#include <functional>
#include <string>

#include "engine/object/component.h"
#include "engine/object/event.h"

class Description;

// An event with a text, for clips and scene wiring.
class GenericEvent : public Component {
 public:
  static void Describe(Description& d);
  void SendEvent(std::string message) { _event(std::move(message)); }

 private:
  WiredEvent<std::string> _event;
};

// Calls an action when its object is destroyed.
class DestroyWatcher : public Component {
 public:
  void Init(std::function<void()> onDestroyed) { _onDestroyed = std::move(onDestroyed); }
  void OnDestroy() override {
    if (_onDestroyed) _onDestroyed();
  }

 private:
  std::function<void()> _onDestroyed;
};
