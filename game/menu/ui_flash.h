// Elements that light up and fade out: a flash between two pictures, or a short message.
#pragma once

#include "engine/object/component.h"
#include "engine/time/ease.h"

class Description;
class Image;
class Label;

class UIFlashImage : public Component {
 public:
  static void Describe(Description& d);
  void Flash();
  void OnStart() override;

 private:
  Ref<Image> _image;  // null: that of its own object
  float _time = 1;    // seconds until it is gone
  bool _flashWhenStart = false;
  int _loops = 1;
  Ease _easeType = Ease::OutQuint;
};

class UIFlashText : public Component {
 public:
  static void Describe(Description& d);
  void Flash();

 private:
  Ref<Label> _text;     // null: that of its own object
  float _time = 1;      // seconds of fading
  float _showtime = 2;  // seconds before that
  Ease _easeType = Ease::OutQuint;
};
