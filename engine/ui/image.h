// A picture or a plain rectangle on a canvas. A Sprite with a border is drawn in nine slices: it keeps its corners when
// it is stretched.
#pragma once

#include "engine/object/enum.h"
#include "engine/render/texture.h"
#include "engine/ui/screen_element.h"

class Image : public ScreenElement {
 public:
  static void Describe(Description& d);

  enum class Fill { Whole, Right, Up };  // the side towards which a partly filled image grows

  Texture* Picture() const { return _picture.Get(); }
  void SetPicture(Texture* picture);
  void SetNativeSize();  // makes its rectangle as large as the picture
  void SetFill(Fill direction);
  Fill GetFill() const { return _fill; }
  float FillAmount() const { return _amount; }  // 0 to 1
  void SetFillAmount(float amount);

 protected:
  void Draw(CanvasPainter& painter) override;

 private:
  Ref<Texture> _picture;
  bool _keepsShape = false;  // keeps its proportions, and fits into the rectangle
  bool _covers = false;      // keeps its proportions, and fills the rectangle; what is outside is cut off
  Fill _fill = Fill::Whole;
  float _amount = 1;
};

const EnumMembers& MembersOf(Image::Fill);
