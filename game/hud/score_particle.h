// The number of crowns that flies from the arena to the end screen. The game manager controls it.
#pragma once

#include "engine/object/component.h"

class Description;
class SceneObject;
class WorldText;

class ScoreParticle : public Component {
 public:
  static void Describe(Description& d);
  WorldText& BestScoreText() const { return *_bestScoreText; }
  WorldText& NewBestText() const { return *_newBestText; }
  WorldText& ScoreIndicatorText() const { return *_scoreIndicatorText; }
  SceneObject& CrownItem() const { return *_crownItem; }

 private:
  Ref<WorldText> _bestScoreText, _newBestText, _scoreIndicatorText;
  Ref<SceneObject> _crownItem;
};
