#include "game/effects/texture_splat_reader.h"

#include <algorithm>

#include "engine/object/describe.h"

void TextureSplatReader::Describe(Description& d) { FIELDS(d, TextureSplatReader, _splatMap, readResolution); }

void TextureSplatReader::OnCreate() {
  if (!_splatMap || readResolution < 1) return;
  const Picture& picture = _splatMap->Pixels();
  _columns = picture.width / readResolution;
  _rows = picture.height / readResolution;
  for (int cell = 0; cell < _columns * _rows; ++cell) {
    const int x = cell % _columns * readResolution, y = cell / _columns * readResolution;
    const uint8_t* from = &picture.pixels[4 * (static_cast<size_t>(y) * picture.width + x)];
    _pixels.push_back({from[0], from[1], from[2], from[3]});
  }
}

TextureSplatReader::Weights TextureSplatReader::GetWeightsBilinear(float x, float z) const {
  if (_pixels.empty()) return {};
  const float column = x * static_cast<float>(_columns), row = z * static_cast<float>(_rows);
  const int left = static_cast<int>(std::floor(column)), below = static_cast<int>(std::floor(row));
  auto at = [this](int i, int k) -> const Weights& {
    return _pixels[static_cast<size_t>(std::clamp(k, 0, _rows - 1)) * _columns + std::clamp(i, 0, _columns - 1)];
  };
  Weights mixed;
  for (int i = 0; i < 4; ++i) {
    auto mix = [](float a, float b, float part) { return std::floor(Lerp(a, b, part)); };
    const float across = column - static_cast<float>(left);
    const float low = mix(at(left, below)[i], at(left + 1, below)[i], across);
    const float high = mix(at(left, below + 1)[i], at(left + 1, below + 1)[i], across);
    mixed[i] = static_cast<uint8_t>(mix(low, high, row - static_cast<float>(below)));
  }
  return mixed;
}
