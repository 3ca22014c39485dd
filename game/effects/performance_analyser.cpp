#include "game/effects/performance_analyser.h"

void PerformanceAnalyser::Init() {}
int PerformanceAnalyser::GetMaxLevel() { return 1; }
void PerformanceAnalyser::SetQualityLevel() {}
void PerformanceAnalyser::ToggleBatterySave(bool) {}
