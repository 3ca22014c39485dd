// Draws series of numbers as dotted lines in the upper left corner of the screen. A series is identified by its colour.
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
  // Added to the main camera; returns null if there is none. resolution: width and height in pixels.
  static TextureGraph* CreateGraph(int resolution, bool showXAxis, std::span<const Colour> colors);

  // Ignores unknown colours, and values that are not finite.
  void AddDataPoint(const Colour& color, float value);
  // Fixed limits of the scale, from the next value on; values beyond are drawn at the edge. Without them the scale
  // spans 0 and all values so far.
  void SetFixedMin(float value) { _fixedMin = value; }
  void SetFixedMax(float value) { _fixedMax = value; }

  void OnStart() override;
  void OnLateFrame() override;
  const Picture& Drawn() const { return _graph.Pixels(); }

 private:
  struct Series {
    Colour colour;
    std::deque<float> values;  // oldest first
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
