// Sorts the device into one of two classes and sets picture quality and frame rate by it. Where drawing turns out to be
// too slow all the same, it gives up smooth edges first, then what only capable devices draw.
#pragma once

#include "engine/object/component.h"

class PerformanceAnalyser : public Component {
 public:
  static void Init();             // once: its object outlives all levels
  static int GetMaxLevel();       // 1 for capable devices, 0 for weak ones
  static void SetQualityLevel();  // the best that the device is good for, at 60 frames a second
  static void ToggleBatterySave(bool isOn);

  void OnFrame() override;
  void Watch(float frameSeconds, double drawingSeconds);

 private:
  float _lateness = 0;  // the share of late frames in the last seconds
};
