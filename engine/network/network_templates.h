// Decides from which templates other players may create objects on this peer. A part of its App.
#pragma once

#include <functional>

class App;
class Template;

struct NetworkTemplates {
  explicit NetworkTemplates(App&) {}

  // Set by the game, which knows what belongs into a room. Null allows every template with a network view.
  std::function<bool(const Template& original, bool forRoom)> othersMayAsk;
};
