// Chooses picture quality and frame rate by the device's class. If drawing is still too slow, turns off the features
// for capable devices first, then antialiasing.
#pragma once

#include "engine/object/component.h"

class PerformanceAnalyser : public Component {
 public:
  static void Init();             // once: its object persists across levels
  static int GetMaxLevel();       // 1 for capable devices, 0 for weak ones
  static void SetQualityLevel();  // the best that the device is capable of, at 60 frames per second
  static void ToggleBatterySave(bool isOn);

  void OnFrame() override;
  void Watch(float frameSeconds, double drawingSeconds);

 private:
  float _lateness = 0;  // smoothed share of late frames
};
