// On a picture of a key, with what is written on it: who plays with his fingers sees a button in its place, or nothing.
#pragma once

#include "engine/object/component.h"
#include "engine/render/texture.h"

class Description;

class UIKeyHint : public Component {
 public:
  static void Describe(Description& d);
  void OnFrame() override;

 private:
  Ref<Texture> _key, _button;
};
