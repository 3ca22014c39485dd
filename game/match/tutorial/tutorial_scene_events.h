// Provides the places of the tutorial's level, stops the player's car at a line until the player steers, and marks the
// nearest crown during free play.
#pragma once

#include "engine/content/template.h"
#include "engine/object/component.h"
#include "engine/object/transform.h"

class Car;
class Description;
class IBotScannable;

class TutorialSceneEvents : public Component {
 public:
  static void Describe(Description& d);

  SceneObject& TitleAnimation() const { return _titleAnimation->Object(); }
  const Transform& StartSpawnposition() const { return *_startSpawnPosition; }
  const Transform& StopPoint() const { return *_stopPoint; }  // a line across its forward axis
  const Transform& DemoBotSpawnPoint() const { return *_demoBotSpawnPoint; }
  const Transform& DemoEnemyCameraPoint() const { return *_demoEnemyCameraPoint; }
  SceneObject& BotSpawnPoints() const { return _botSpawnPoints->Object(); }

  void OnPlayerCarSpawned(Car& car) { _playerCar = car; }
  void ClearIndicators();
  void ProcessEvent(std::string);  // the title animation has ended

  void OnFrame() override;

 private:
  void MarkNearestCrown();
  float DistanceTo(IBotScannable& crown) const;  // on the ground, from the player's car

  Ref<Transform> _titleAnimation, _startSpawnPosition, _stopPoint, _demoBotSpawnPoint, _demoEnemyCameraPoint,
      _botSpawnPoints;
  float _trophyInRangeDistance = 8, _trophyOutOfRangeDistance = 9;  // metres on the ground
  Ref<Template> _trophyDropIndicator;                               // the mark
  Ref<Car> _playerCar;
  Ref<IBotScannable> _closestCrown;  // which is marked
  Ref<SceneObject> _indicator;
};
