// Settings that hold for all elements of its object and below it.
#pragma once

#include "engine/object/component.h"

class Description;

class CanvasGroup : public Component {
 public:
  static void Describe(Description& d);

  float Alpha() const { return _alpha; }  // times that of groups around it
  void SetAlpha(float alpha);
  bool IsInteractable() const { return _interactable; }  // else its elements hear nothing of the player
  void SetInteractable(bool on) { _interactable = on; }
  bool BlocksRays() const { return _blocksRays; }  // else pointers reach what lies behind it
  void SetBlocksRays(bool on);

  void OnEnable() override;
  void OnDisable() override;

 private:
  float _alpha = 1;
  bool _interactable = true, _blocksRays = true;
};

// Cuts off what reaches out of its object's rectangle, for the eye and for the finger.
class ClipArea : public Component {};

// Shows its object, with all below it, above everything else on the canvas, and uncut: an open list.
class OnTop : public Component {};
