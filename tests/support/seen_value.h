// Receives the values of a screen's member, like a view:
//
//   SeenValue<bool> button(hud.VisiblePowerUpButton);
//   car.PowerUp();
//   EXPECT_FALSE(button.value);
#pragma once

#include <stdexcept>
#include <vector>

#include "game/ui_framework/context_values.h"

template <class T>
class SeenValue : public Referable {
 public:
  explicit SeenValue(ContextProperty& member) {
    auto* views = dynamic_cast<Writers<T>*>(member.Shown());
    if (!views) throw std::invalid_argument("views are shown another kind of value");
    views->Link({this, [this](T shown) { all.push_back(value = shown); }});
  }
  T value{};
  std::vector<T> all;  // all shown values, in order
};
