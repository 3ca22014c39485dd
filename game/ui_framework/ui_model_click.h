// Makes a 3D model behind the screens clickable. Touches that begin on a UI element, or that move away, do not count.
#pragma once

#include "engine/math/vector.h"
#include "engine/object/event.h"
#include "game/ui_framework/ui_base_binding.h"

struct Finger;

class UIModelClick : public UIBaseBinding {
 public:
  static void Describe(Description& d);
  void Bind(const OfferedMethod& method) override { method.Give(_clicked); }
  void OnEnable() override;
  void OnDisable() override;

 private:
  void OnFingerUp(const Finger& finger);
  bool IsAt(const Vector2& screenPoint) const;

  Vector3 _middle, _size{1, 1, 1};  // clickable box, in local coordinates
  std::string _audioFile;           // sound group; empty: silent
  WiredEvent<> _onClicked;
  Callback<> _clicked;
};
