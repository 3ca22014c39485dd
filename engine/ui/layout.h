// Places the children of its object side by side, in their order. Hidden ones take no room.
#pragma once

#include <vector>

#include "engine/object/enum.h"
#include "engine/ui/rect_transform.h"

class Layout : public Component, public SizeRule {
 public:
  static void Describe(Description& d);

  enum class Direction {
    Row,     // from left to right
    Column,  // from the top down
    Grid     // rows of cells, as many in each as there is room for
  };

  void Apply(Vector2& size) const override;

  struct Slot {
    RectTransform* child;
    Vector2 min, size;
  };
  // Where the children go in a rectangle with this bottom left corner and size.
  std::vector<Slot> Arrange(const Vector2& min, const Vector2& size) const;

 private:
  std::vector<Slot> Children(float width) const;  // with the sizes that they want in a rectangle of that width
  int CellsInRow(float width) const;
  Vector2 ContentSize(const std::vector<Slot>& children, float width) const;

  Direction _direction = Direction::Row;
  float _spacing = 0;
  Vector4 _padding;            // left, bottom, right, top
  Vector2 _align{0.5f, 0.5f};  // where the whole stands when there is more room: 0 left and bottom, 1 right and top
  Vector2 _cell{100, 100};     // size, in a grid
  bool _stretches = false;     // children reach from one side to the other, across the direction
  bool _fitsWidth = false, _fitsHeight = false;  // its object becomes as large as what it holds
  bool _keepsWhole = false;  // a column moves what its upper edge would cut out of sight, above a ClipArea
};

const EnumMembers& MembersOf(Layout::Direction);

// What a child has to say about its place in a Layout.
class LayoutElement : public Component, public SizeRule {
 public:
  static void Describe(Description& d);

  const Vector2& MinSize() const { return _min; }
  void SetMinSize(const Vector2& size);
  float Share() const { return _share; }
  bool IsIgnored() const { return _ignored; }  // it is placed by its anchors
  void Apply(Vector2& size) const override;

 private:
  Vector2 _min;
  float _share = 0;  // of the room that is left along the direction
  bool _ignored = false;
};
