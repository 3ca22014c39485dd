#include "game/debug/performance_manager.h"

#include <array>

#include "engine/device/format.h"
#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/object/world.h"
#include "engine/render/frame_rate_counter.h"
#include "engine/render/graphics.h"
#include "engine/ui/label.h"
#include "game/core/developer_switches.h"
#include "game/debug/object_spawner.h"
#include "game/debug/texture_graph.h"
#include "game/ui_framework/context_members.h"

REGISTER_TYPE(PerformanceManager)
BINDABLE(PerformanceManager, UIBinding, SpawnObjects, BreakAll, CleanObjects, ToggleQuality)

void PerformanceManager::Describe(Description& d) { FIELDS(d, PerformanceManager, _textStats); }

namespace {

constexpr size_t LinesShown = 7;
constexpr Colour FrameColour = Colour::White, DrawingColour{1, 0.8f, 0.2f, 1};

}  // namespace

void PerformanceManager::OnCreate() {
  for (ObjectSpawner* spawner : GetApp().Objects().FindAll<ObjectSpawner>()) {
    spawner->SetAmount(_objectCount);
    _spawners.emplace_back(spawner);
  }
  if (!_spawners.empty()) _rbCount = _spawners[0]->GetRBCount();
  DeveloperSwitches::randomLevels = false;
  GetApp().Part<Graphics>().SetQuality(0);  // so that the first press improves it
}

void PerformanceManager::OnStart() {
  _graph = TextureGraph::CreateGraph(128, false, std::array{DrawingColour, FrameColour});
  if (_graph) _graph->SetFixedMax(50);  // or the first, long frames would flatten the rest
  Start(KeepStatistics());
}

void PerformanceManager::OnFrame() {
  if (!_graph) return;
  _graph->AddDataPoint(FrameColour, 1000 * GetApp().clock.UnscaledDelta());
  const double drawing = GetApp().Part<Graphics>().LastFrame().passedSeconds;
  _graph->AddDataPoint(DrawingColour, static_cast<float>(1000 * drawing));
}

Routine PerformanceManager::KeepStatistics() {
  while (true) {
    Record();
    co_await Seconds(6);
  }
}

void PerformanceManager::Record() {
  Stats now;
  if (const auto* counter = GetApp().Objects().FindFirst<FrameRateCounter>()) {
    now.averageFPS = static_cast<float>(counter->Rate());
    now.millisecs = counter->Milliseconds();
  }
  for (const auto& spawner : _spawners) now.totalObjects += spawner ? spawner->GetSpawnCount() : 0;
  _recordedStats.push_back(now);
  std::string text;
  for (const Stats& stats : _recordedStats) {
    text += "Average FPS:" + FormatArgument(stats.averageFPS).Written("");
    text += "\t\tMillisecs:" + FormatArgument(stats.millisecs).Written("00.00");
    text += "\t\tTotal RB:" + std::to_string(stats.totalObjects * _rbCount) + "\n";
  }
  if (_recordedStats.size() >= LinesShown) _recordedStats.pop_front();
  if (_textStats) _textStats->SetText(text);
}

void PerformanceManager::SpawnObjects() {
  for (auto& spawner : _spawners) spawner->SetSpawnSpread(GetApp().random.Range(3.5f, 4.5f));
  for (auto& spawner : _spawners) spawner->Spawn();
}

void PerformanceManager::BreakAll() {
  for (auto& spawner : _spawners) spawner->Break();
}

void PerformanceManager::CleanObjects() {
  for (auto& spawner : _spawners) spawner->Clear();
}

void PerformanceManager::ToggleQuality() {
  Graphics& graphics = GetApp().Part<Graphics>();
  graphics.SetQuality(graphics.Quality() + (_highQuality ? 1 : -1));
  _highQuality = !_highQuality;
}
