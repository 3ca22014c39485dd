#include "engine/ui/outline.h"

#include <algorithm>
#include <cctype>
#include <charconv>
#include <cmath>

namespace {

constexpr int Steps = 12;              // of each curve
constexpr float Quarter = 0.5522848f;  // length of the Bézier handles for a quarter of a circle with radius 1

class PathReader {
 public:
  explicit PathReader(std::string_view text) : _text(text) {}

  char Command() {  // the last one repeats if numbers follow
    Skip();
    if (_at < _text.size() && std::isalpha(static_cast<unsigned char>(_text[_at]))) return _command = _text[_at++];
    if (_command == 'M') _command = 'L';
    if (_command == 'm') _command = 'l';
    if (_command == 'Z' || _command == 'z') _command = '?';  // takes no numbers: repeating it would never end
    return _at < _text.size() ? _command : 0;
  }
  float Number() {
    Skip();
    float number = 0;
    const auto [end, error] = std::from_chars(_text.data() + _at, _text.data() + _text.size(), number);
    _isGood &= error == std::errc();
    _at = static_cast<size_t>(end - _text.data());
    return number;
  }
  bool IsGood() const { return _isGood; }

 private:
  void Skip() {
    while (_at < _text.size() && (_text[_at] == ' ' || _text[_at] == ',' || _text[_at] == '\n')) ++_at;
  }
  std::string_view _text;
  size_t _at = 0;
  char _command = '?';
  bool _isGood = true;
};

}  // namespace

bool Outline::AddPath(std::string_view path) {
  PathReader reader(path);
  Vector2 pen;
  while (const char command = reader.Command()) {
    const Vector2 from = std::islower(static_cast<unsigned char>(command)) ? pen : Vector2::Zero;
    auto point = [&] {
      const float x = reader.Number(), y = reader.Number();
      return from + Vector2{x, y};
    };
    const char kind = static_cast<char>(std::toupper(static_cast<unsigned char>(command)));
    if (!reader.IsGood() || (kind != 'M' && _lines.empty())) return false;
    switch (kind) {
      case 'M':
        _lines.push_back({{pen = point()}});
        break;
      case 'L':
        _lines.back().points.push_back(pen = point());
        break;
      case 'H':
        _lines.back().points.push_back(pen = {from.x + reader.Number(), pen.y});
        break;
      case 'V':
        _lines.back().points.push_back(pen = {pen.x, from.y + reader.Number()});
        break;
      case 'C': {
        const Vector2 a = point(), b = point();
        AddCurve(a, b, pen = point());
        break;
      }
      case 'Q': {
        const Vector2 handle = point(), end = point();
        AddCurve(Lerp(pen, handle, 2.0f / 3), Lerp(end, handle, 2.0f / 3), end);
        pen = end;
        break;
      }
      case 'Z':
        pen = _lines.back().points[0];
        Close();
        break;
      default:
        return false;
    }
  }
  return reader.IsGood();
}

void Outline::AddCurve(const Vector2& a, const Vector2& b, const Vector2& end) {
  auto& points = _lines.back().points;
  const Vector2 start = points.back();
  for (int i = 1; i <= Steps; ++i) {
    const float t = static_cast<float>(i) / Steps, s = 1 - t;
    points.push_back(start * (s * s * s) + a * (3 * s * s * t) + b * (3 * s * t * t) + end * (t * t * t));
  }
}

void Outline::Close() {
  const Vector2 first = _lines.back().points[0];
  _lines.back().isClosed = true;
  _lines.push_back({{first}});  // a path may continue here
}

void Outline::AddCircle(const Vector2& centre, float radius) {
  AddBox(centre - Vector2::One * radius, centre + Vector2::One * radius, radius);
}

void Outline::AddBox(const Vector2& min, const Vector2& max, float round) {
  const Vector2 size = max - min;
  const float r = std::min({round, size.x / 2, size.y / 2}), k = r * (1 - Quarter);
  _lines.push_back({{{min.x + r, min.y}}});
  auto corner = [&](Vector2 from, Vector2 a, Vector2 b, Vector2 to) {
    _lines.back().points.push_back(from);
    if (r > 0) AddCurve(a, b, to);
  };
  corner({max.x - r, min.y}, {max.x - k, min.y}, {max.x, min.y + k}, {max.x, min.y + r});
  corner({max.x, max.y - r}, {max.x, max.y - k}, {max.x - k, max.y}, {max.x - r, max.y});
  corner({min.x + r, max.y}, {min.x + k, max.y}, {min.x, max.y - k}, {min.x, max.y - r});
  corner({min.x, min.y + r}, {min.x, min.y + k}, {min.x + k, min.y}, {min.x + r, min.y});
  Close();
}

void Outline::Transform(const Vector2& scale, const Vector2& offset) {
  for (Line& line : _lines) {
    for (Vector2& point : line.points) point = Scale(point, scale) + offset;
  }
}

Vector2 Outline::Rows() const {
  Vector2 rows{1e9f, -1e9f};
  for (const Line& line : _lines) {
    for (const Vector2& point : line.points) rows = {std::min(rows.x, point.y), std::max(rows.y, point.y)};
  }
  return rows;
}

std::vector<float> Outline::Distances(int width, int height, float reach) const {
  std::vector<float> distances(static_cast<size_t>(width) * height, reach * reach);  // squared until the end
  std::vector<int> windings(distances.size() + 1);
  auto clampTo = [](float value, int size) { return std::clamp(static_cast<int>(std::floor(value)), 0, size); };

  for (const Line& line : _lines) {
    const size_t count = line.points.size();
    for (size_t i = 0; i < count; ++i) {
      const Vector2 a = line.points[i], b = line.points[(i + 1) % count], way = b - a;
      const bool isSeen = i + 1 < count || line.isClosed;  // the line that closes an open one only bounds the fill
      const float length = LengthSquared(way);
      if (isSeen && count > 1) {
        const int left = clampTo(std::min(a.x, b.x) - reach, width),
                  right = clampTo(std::max(a.x, b.x) + reach + 1, width);
        const int top = clampTo(std::min(a.y, b.y) - reach, height);
        const int bottom = clampTo(std::max(a.y, b.y) + reach + 1, height);
        for (int y = top; y < bottom; ++y) {
          for (int x = left; x < right; ++x) {
            const Vector2 from = Vector2{x + 0.5f, y + 0.5f} - a;
            const float along = length > 0 ? Clamp01(Dot(from, way) / length) : 0;
            float& distance = distances[static_cast<size_t>(y) * width + x];
            distance = std::min(distance, LengthSquared(from - way * along));
          }
        }
      }
      // Nonzero winding rule: the line crosses each row at one place, which changes the winding number of all pixels to
      // its right.
      const int first = clampTo(std::ceil(std::min(a.y, b.y) - 0.5f), height);
      const int last = clampTo(std::ceil(std::max(a.y, b.y) - 0.5f), height);
      for (int y = first; y < last; ++y) {
        const float x = a.x + way.x * (y + 0.5f - a.y) / way.y;
        const int pixel = clampTo(std::ceil(x - 0.5f), width);
        if (pixel < width) windings[static_cast<size_t>(y) * width + pixel] += way.y > 0 ? 1 : -1;
      }
    }
  }
  for (int y = 0; y < height; ++y) {
    for (int x = 0, winding = 0; x < width; ++x) {
      const size_t pixel = static_cast<size_t>(y) * width + x;
      winding += windings[pixel];
      const float distance = std::sqrt(distances[pixel]);
      distances[pixel] = winding != 0 ? -distance : distance;
    }
  }
  return distances;
}
