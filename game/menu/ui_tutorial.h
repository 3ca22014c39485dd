// What the tutorial shows over the match.
#pragma once

struct UITutorial {
  bool VisibleTutorialElement = false;
};
