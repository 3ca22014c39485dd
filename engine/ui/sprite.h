// Vector graphics for icons, buttons and panels. It stays sharp, since it is drawn at a higher resolution than it is
// usually shown. It is text like all content:
//
//   { "type": "Sprite", "size": [64, 64], "shapes": [
//       { "circle": [32, 32, 28], "fill": "#FFD040", "shade": "#F09020", "edge": "#7A3A10", "width": 4 },
//       { "path": "M24 20 L44 32 L24 44 Z", "fill": "#FFFFFF" } ] }
//
// Positions count from the top left, y down, as drawing programs write paths.
#pragma once

#include <vector>

#include "engine/math/vector.h"
#include "engine/render/texture.h"

class Description;

class Sprite : public Texture {
 public:
  static void Describe(Description& d);
  Sprite() { repeats = false; }
  void OnLoaded() override;

  const Vector2& Size() const { return _size; }  // in units of the canvas
  // Nine slices: widths at the left, bottom, right and top that keep their size when an image is stretched.
  const Vector4& Border() const { return _border; }

 private:
  std::vector<uint8_t> Paint() const override;

  struct Shape {
    static void Describe(Description& d);
    std::string path;  // M, L, H, V, C, Q and Z of SVG, also in lower case
    Vector3 circle;    // centre and radius
    Vector4 box;       // left, top, width, height
    float round = 0;   // radius of the box's corners
    Colour fill = Colour::Clear;
    Colour shade = Colour::Clear;  // unless clear, the end of a gradient from the fill, from top to bottom
    Colour edge = Colour::Clear;
    float width = 0;        // of the edge, half of it outside
    bool mirrored = false;  // repeated, mirrored at the middle of the picture
  };

  Vector2 _size{64, 64};
  Vector4 _border;
  float _resolution = 2;       // pixels for each unit
  std::vector<Shape> _shapes;  // later ones cover earlier ones
};
