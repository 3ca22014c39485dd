// Shows a picture of a key with its label. Players who use touches see a button instead, or nothing.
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
