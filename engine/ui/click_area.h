// Takes hits where nothing is to be seen.
#pragma once

#include "engine/ui/screen_element.h"

class ClickArea : public ScreenElement {
 public:
  static void Describe(Description& d);
};
