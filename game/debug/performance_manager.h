// Benchmark for physics: spawns hundreds of bodies, breaks and removes them at a press, and prints the frame rate every
// 6 s. A graph shows the milliseconds of each frame (white) and of drawing it (yellow).
#pragma once

#include <deque>
#include <string>
#include <vector>

#include "game/ui_framework/context.h"

class Description;
class Label;
class ObjectSpawner;
class TextureGraph;

class PerformanceManager : public UIBinding {
 public:
  static void Describe(Description& d);
  const ContextMembers& Members() const override;

  void SpawnObjects();
  void BreakAll();
  void CleanObjects();
  void ToggleQuality();

  void OnCreate() override;
  void OnStart() override;
  void OnFrame() override;

 private:
  struct Stats {
    float averageFPS = 0, millisecs = 0;
    int totalObjects = 0;
  };
  Routine KeepStatistics();
  void Record();

  Ref<Label> _textStats;
  std::vector<Ref<ObjectSpawner>> _spawners;
  Ref<TextureGraph> _graph;
  std::deque<Stats> _recordedStats;
  int _objectCount = 2;  // copies per spawner and press
  int _rbCount = 0;      // bodies in each copy
  bool _highQuality = true;
};
