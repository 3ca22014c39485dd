// Has everything drawn once while the game starts, one thing in each frame, so that nothing is brought to the graphics
// device in the middle of a match.
#pragma once

#include <vector>

#include "engine/content/template.h"
#include "engine/object/component.h"

class Description;

class Precacher : public Component {
 public:
  static void Describe(Description& d);
  void OnStart() override;

 private:
  Routine DrawAll();
  void Draw(const Template& original);

  std::vector<Ref<Template>> _templateObjects;
};
