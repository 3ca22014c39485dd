// Settings for all elements at and below its object.
#pragma once

#include "engine/object/component.h"

class Description;

class CanvasGroup : public Component {
 public:
  static void Describe(Description& d);

  float Alpha() const { return _alpha; }  // multiplied with that of groups around it
  void SetAlpha(float alpha);
  bool IsInteractable() const { return _interactable; }  // otherwise its elements ignore all input
  void SetInteractable(bool on) { _interactable = on; }
  bool BlocksRays() const { return _blocksRays; }  // otherwise pointers reach what is behind it
  void SetBlocksRays(bool on);

  void OnEnable() override;
  void OnDisable() override;

 private:
  float _alpha = 1;
  bool _interactable = true, _blocksRays = true;
};

// Clips everything below its object to its rectangle, for drawing and for touches.
class ClipArea : public Component {};

// Shows its object and everything below it above the rest of the canvas, without clipping: for open lists.
class OnTop : public Component {};
