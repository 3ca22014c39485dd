// Keeps the arrows at the screen's edge apart: where several wait at one place, they fan out.
#pragma once

#include <map>
#include <utility>
#include <vector>

class GameManager;
class ScoreIndicator;

class IndicatorGrid {
 public:
  explicit IndicatorGrid(const GameManager& gameManager) : _gameManager(gameManager) {}
  void OnLateFrame();

 private:
  static constexpr int GRID_COUNT = 10;  // cells across the screen, and up

  const GameManager& _gameManager;
  std::map<std::pair<int, int>, std::vector<ScoreIndicator*>> _indicatorGroups;
};
