// Sorts the device into one of two classes and sets picture quality and frame rate by it.
#pragma once

namespace PerformanceAnalyser {
void Init();
int GetMaxLevel();       // 1 for capable devices, 0 for weak ones
void SetQualityLevel();  // the best that the device is good for, at 60 frames a second
void ToggleBatterySave(bool isOn);
}  // namespace PerformanceAnalyser
