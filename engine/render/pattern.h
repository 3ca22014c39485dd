// A seamless texture described in text: coloured marks on a ground.
//
//   { "type": "Pattern", "ground": "#FFFFFF", "marks": [
//       { "shape": "Rectangle", "colour": "#E8483B", "position": [0.5, 0.5], "size": [0.2, 1] } ] }
#pragma once

#include <vector>

#include "engine/math/vector.h"
#include "engine/object/enum.h"
#include "engine/render/texture.h"

class Description;

class Pattern : public Texture {
 public:
  static void Describe(Description& d);

  enum class Shape { Rectangle, Ellipse, Diamond, Star };

  // Positions and sizes are parts of the picture, from the bottom left.
  struct Mark {
    static void Describe(Description& d);
    Shape shape = Shape::Rectangle;
    Colour colour = Colour::Black;
    Vector2 position{0.5f, 0.5f};  // of its middle
    Vector2 size{1, 1};
    float turn = 0;  // degrees, anticlockwise
  };

  void OnLoaded() override;

 private:
  class Stencil;
  static void Paint(const Mark& mark, int side, std::vector<Colour>& grid);

  int _resolution = 64;  // pixels on each side
  Colour _ground = Colour::White;
  std::vector<Mark> _marks;  // later ones cover earlier ones
};

const EnumMembers& MembersOf(Pattern::Shape);
