// Shows a car's health as a stack of heads on it, which fall off one by one and grow back.
#pragma once

#include <vector>

#include "engine/content/template.h"
#include "engine/object/component.h"

class Car;
class Description;

class TotemPoles : public Component {
 public:
  static void Describe(Description& d);

  void OnStart() override;
  void OnFrame() override;

 private:
  struct PoleSegment {
    static void Describe(Description& d);
    Ref<SceneObject> poleSegement;
    Ref<Template> replacement;  // falls off in its place; may be null
  };
  void UpdatePoleSegment(int oldHealth, int health);
  void Drop(const PoleSegment& segment, bool isLowest);

  std::vector<PoleSegment> _poleSegments;  // the lowest one stands for the lowest health
  float _replacementLifeTime = 5;
  Ref<Car> _car;
  int _carHistoryHealth = 0;  // in the last frame
  float _healthPerSegment = 0;
};
