// Series of numbers as lines of dots in the upper left corner of the screen. Each series goes by its colour.
#pragma once

#include <deque>
#include <limits>
#include <span>
#include <vector>

#include "engine/object/component.h"
#include "engine/render/material.h"
#include "engine/render/texture.h"

class TextureGraph : public Component {
 public:
  // On the main camera's object; none where there is no such camera. The resolution is its width and height in pixels.
  static TextureGraph* CreateGraph(int resolution, bool showXAxis, std::span<const Colour> colors);

  // A colour without a series is ignored, and what is no number.
  void AddDataPoint(const Colour& color, float value);
  // What lies beyond is drawn at the edge. Without them the scale holds all values so far, and 0. From the next value
  // on.
  void SetFixedMin(float value) { _fixedMin = value; }
  void SetFixedMax(float value) { _fixedMax = value; }

  void OnStart() override;
  void OnLateFrame() override;
  const Picture& Drawn() const { return _graph.Pixels(); }

 private:
  struct Series {
    Colour colour;
    std::deque<float> values;  // from the oldest
  };
  int RowOf(float value) const;

  int _resolution = 128;
  bool _showXAxis = false;
  float _minY = 0, _maxY = 0;
  float _fixedMin = -std::numeric_limits<float>::infinity(), _fixedMax = std::numeric_limits<float>::infinity();
  std::vector<Series> _dataPoints;
  Texture _graph;
  Material _material;
};
