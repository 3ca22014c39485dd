// Draws every object once while the game starts, one in each frame, so that no upload to the GPU causes a hitch during
// a match.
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
