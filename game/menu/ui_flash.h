// Elements that light up and fade away: a flash between two pictures, a word that is gone again.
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
  Ref<Image> _image;  // none: its own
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
  Ref<Label> _text;     // none: its own
  float _time = 1;      // seconds until it is gone, once it fades
  float _showtime = 2;  // seconds before
  Ease _easeType = Ease::OutQuint;
};
