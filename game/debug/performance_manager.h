// The bench for physics: hundreds of bodies appear, fall apart and go at a press, and a text tells every 6 s how fast
// the frames were meanwhile. A graph shows each frame's milliseconds (white) and those of drawing it (yellow).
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
  int _objectCount = 2;  // that each spawner makes at once
  int _rbCount = 0;      // bodies in each of them
  bool _highQuality = true;
};
