// The free gift on the home page: a countdown, a gift that is due, or a box on the page to be opened.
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
  void RefreshUIComponent();     // called in each frame: positions it, and checks whether the gift is due
  void OnFreeGiftPressed();      // lets the box fall
  void OnFreeGiftIconPressed();  // opens it
  void OnBackPressed();
  void OnLocalise();
  bool IsBoxOut() const { return _opened; }  // the box, which covers the page
  void PutAway();                            // when the player leaves the page; an unopened gift is kept

  ContextSetter<bool> VisibleUIComponent;
  Pushed<bool> VisibleNextFreeGift;   // the time that is left, in place of the gift
  Pushed<bool> VisibleSuperFreeGift;  // a larger one, after a long absence

 private:
  bool SafePositionLeft() const;
  bool IsAvailable() const;
  void ShowBoxAlone(bool alone);
  void OnCoinsArrived(int reward);

  Pushed<std::string> TextNextFreeGift;
  Pushed<bool> VisibleFreeGift;  // the box can be opened
  Pushed<bool> VisibleCoinsEarned;
  Pushed<int> TextCoinsEarned;
  // Its places on the menu's stage: on wide screens, and on others.
  ReadBack<Ref<SceneObject>> UIComponentAnchorGO, UIComponentAnchorMiddleGO;
  Pushed<Vector3> UIComponentPosition;
  Pushed<int> SafePosition;  // 1: the screen is not wide

  Ref<PlayRandomAnimations> _giftAnimation;
  Ref<ParticleInstance> _giftParticleInstance;
  TweenSequence _fall;
  bool _opened = false, _consumed = false;  // the button was pressed, and the box was
  bool _isSuperGift = false;
  bool _historyFreeGiftAvailable = false;
};
