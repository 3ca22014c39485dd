// The free gift on the home page: on its way, due, or fallen onto the page to be opened.
#pragma once

#include <string>

#include "engine/math/vector.h"
#include "engine/object/scene_object.h"
#include "engine/time/tween.h"
#include "game/menu/ui_abstract_context.h"

class ParticleInstance;
class PlayRandomAnimations;

class UIFreeGiftBanner : public UIAbstractContext {
 public:
  using UIAbstractContext::UIAbstractContext;
  const ContextMembers& Members() const override;

  void RefreshFreeGift();        // from the player's state; a box that is out stays
  void RefreshUIComponent();     // in each frame: puts it in its place, and notices that the gift is due
  void OnFreeGiftPressed();      // lets the box fall
  void OnFreeGiftIconPressed();  // opens it
  void OnBackPressed();
  void OnLocalise();
  bool IsBoxOut() const { return _opened; }  // it stands before all that is on the page
  void PutAway();                            // the player leaves the page; a gift that he has not opened is still his

  ContextSetter<bool> VisibleUIComponent;
  Pushed<bool> VisibleNextFreeGift;   // the time that is left, in place of the gift
  Pushed<bool> VisibleSuperFreeGift;  // a larger one, for who was away for long

 private:
  bool SafePositionLeft() const;
  bool IsAvailable() const;
  void ShowBoxAlone(bool alone);
  void OnCoinsArrived(int reward);

  Pushed<std::string> TextNextFreeGift;
  Pushed<bool> VisibleFreeGift;  // the box can be opened
  Pushed<bool> VisibleCoinsEarned;
  Pushed<int> TextCoinsEarned;
  // Where it belongs on the menu's stage: on wide screens, and on others.
  ReadBack<Ref<SceneObject>> UIComponentAnchorGO, UIComponentAnchorMiddleGO;
  Pushed<Vector3> UIComponentPosition;
  Pushed<int> SafePosition;  // 1: the screen is not wide

  Ref<PlayRandomAnimations> _giftAnimation;
  Ref<ParticleInstance> _giftParticleInstance;
  TweenSequence _fall;
  bool _opened = false, _consumed = false;  // the button was pressed, the box was
  bool _isSuperGift = false;
  bool _historyFreeGiftAvailable = false;
};
