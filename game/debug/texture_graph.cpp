#include "game/debug/texture_graph.h"

#include <algorithm>
#include <cmath>

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/object/scene_object.h"
#include "engine/render/built_in.h"
#include "engine/render/camera.h"
#include "engine/render/graphics.h"
#include "engine/render/screen.h"

REGISTER_TYPE(TextureGraph)

TextureGraph* TextureGraph::CreateGraph(int resolution, bool showXAxis, std::span<const Colour> colors) {
  Camera* camera = App::Current().Part<Graphics>().MainCamera();
  if (!camera) return nullptr;
  TextureGraph& graph = camera->GetObject().Add<TextureGraph>();
  for (const Colour& colour : colors) graph._dataPoints.push_back({colour, {}});
  graph._resolution = resolution;
  graph._showXAxis = showXAxis;
  return &graph;
}

void TextureGraph::AddDataPoint(const Colour& color, float value) {
  const auto series = std::find_if(_dataPoints.begin(), _dataPoints.end(), [&](auto& s) { return s.colour == color; });
  if (series == _dataPoints.end() || !std::isfinite(value)) return;
  _minY = std::max(std::min(value, _minY), _fixedMin);
  _maxY = std::min(std::max(value, _maxY), _fixedMax);
  series->values.push_back(value);
  if (std::ssize(series->values) >= _resolution) series->values.pop_front();
}

void TextureGraph::OnStart() {
  _graph.smooth = _graph.repeats = false;
  _material.shader = Shader::Clear;
  _material.values.Set(ValueIdOf("_MainTex"), &_graph);
}

int TextureGraph::RowOf(float value) const {
  if (_maxY <= _minY) return 0;
  const float part = (std::clamp(value, _minY, _maxY) - _minY) / (_maxY - _minY);
  return static_cast<int>(part * static_cast<float>(_resolution - 1));
}

void TextureGraph::OnLateFrame() {
  const int size = _resolution;
  Picture picture{size, size, std::vector<uint8_t>(4 * static_cast<size_t>(size) * size)};
  const auto paint = [&](int column, int row, const Colour& colour) {
    const float parts[] = {colour.r, colour.g, colour.b, colour.a};
    uint8_t* pixel = &picture.pixels[4 * (static_cast<size_t>(row) * size + column)];
    for (int i = 0; i < 4; ++i) pixel[i] = static_cast<uint8_t>(std::lround(255 * Clamp01(parts[i])));
  };
  for (int column = 0; _showXAxis && column < size; ++column) paint(column, RowOf(0), Colour::Black);
  for (const Series& series : _dataPoints) {
    int column = 0;
    for (float value : series.values) paint(column++, RowOf(value), series.colour);
  }
  _graph.SetPixels(std::move(picture));

  const float height = static_cast<float>(GetApp().Part<Screen>().Height()), side = static_cast<float>(size);
  const Vector3 middle{side / 2, height - side / 2, 0};
  GetApp().Part<Graphics>().DrawOnScreen(GetApp().Part<BuiltIn>().square, &_material,
                                         Matrix4::TRS(middle, Quaternion::Identity, Vector3::One * side));
}
