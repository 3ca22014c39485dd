// A picture or a plain rectangle on a canvas. A Sprite with a border keeps its corners when it is stretched.
#pragma once

#include "engine/object/enum.h"
#include "engine/render/texture.h"
#include "engine/ui/screen_element.h"

class Image : public ScreenElement {
 public:
  static void Describe(Description& d);

  enum class Fill { Whole, Right, Up };  // towards which side a filled one grows

  Texture* Picture() const { return _picture.Get(); }
  void SetPicture(Texture* picture);
  void SetNativeSize();  // its rectangle becomes as large as the picture
  void SetFill(Fill direction);
  Fill GetFill() const { return _fill; }
  float FillAmount() const { return _amount; }  // 0 to 1
  void SetFillAmount(float amount);

 protected:
  void Draw(CanvasPainter& painter) override;

 private:
  Ref<Texture> _picture;
  bool _keepsShape = false;  // it fits into the rectangle as it is, without being stretched
  bool _covers = false;      // likewise, but fills the rectangle: what would reach beyond is cut off
  Fill _fill = Fill::Whole;
  float _amount = 1;
};

const EnumMembers& MembersOf(Image::Fill);
