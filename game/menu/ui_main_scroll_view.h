// The menu proper: four pages one above the other, between which the player moves, with a bar above and one at the
// side. Page 0 is the home page, 1 the garage, 2 the prize draw, 3 the lab.
#pragma once

#include <memory>

#include "engine/math/vector.h"
#include "engine/time/routine.h"
#include "engine/time/tween.h"
#include "game/menu/ui_abstract_context.h"

class PrestigeLevelUpSceneContext;
class UICarLab;
class UICoinDoublerIndicator;
class UICoinDoublerOffer;
class UIMainMenu;
class UIPrestige;
class UIShop;
class UIVehicleSelect;

class UIMainScrollView : public UIAbstractContext {
 public:
  explicit UIMainScrollView(UIMainMenuBinding& parentBinding);
  ~UIMainScrollView() override;
  const ContextMembers& Members() const override;

  const std::unique_ptr<UIMainMenu> MainMenu;
  const std::unique_ptr<UIVehicleSelect> VehicleSelect;
  const std::unique_ptr<UICarLab> CarLab;
  const std::unique_ptr<UIShop> Shop;
  const std::unique_ptr<UIPrestige> Prestige;
  const std::unique_ptr<UICoinDoublerIndicator> CoinDoublerIndicator;
  const std::unique_ptr<UICoinDoublerOffer> CoinDoublerOffer;
  PrestigeLevelUpSceneContext& PrestigeLevelUp() const;

  // ---- From page to page.
  void SetScrollPosition(int position, bool tween);
  void GoMainMenu();  // and to the choice between two copies of the progress, if it waits
  void BackToMainMenu() { GoMainMenu(); }
  void GoVehicleSelect() { SetScrollPosition(1, true); }
  void GoVehicleSelectTween(bool tween) { SetScrollPosition(1, tween); }
  void GoGacha() { GoGachaTween(true); }
  void GoGachaTween(bool tween);
  void GoCarLab() { SetScrollPosition(3, true); }
  void GoPrevScreen() { SetScrollPosition(_prevScreen, true); }
  void OnMenuPositionUpdated(float position);  // in pages: where the view stands
  // What the view of `MenuScrollPosition` calls, by its name.
  void MenuScrollPositionChanged(float position) { OnMenuPositionUpdated(position); }
  int currentScreen = 0;
  Callback<> onGoGacha;                                    // called once, by the next way to the prize draw
  void SetLockScrolling(bool locked);                      // the player stays on his page
  void SetVisibleSideBar(const TweenBind<bool>& visible);  // without it pages cannot be left either
  bool CanScroll() const { return _canScrolling; }
  // Then nothing may begin that needs its page: the player can still reach a button of the one that he leaves.
  bool IsBetweenPages() const;

  // ---- What the bars show.
  Pushed<int> Coins, Gems;
  void SyncGems();                                       // what the player has, at once
  void UpdateNumGems(int startNumGems, int endNumGems);  // counts, with a gem flying for each
  void SetAlmostThereVisible(bool visible);              // only who is about to reach his first level sees it
  void RefreshAlmostThereVisibility() { SetAlmostThereVisible(currentScreen == 0); }
  void OpenGems();
  void OnPressedPrestigeBar();
  void AutoReconnect();

  ContextSetter<bool> CameraSnapShotEnabled;
  PushedReadBack<TweenBind<Vector3>> CameraOffset, CameraOffsetLocal;
  PushedReadBack<float> MenuScrollOffset;
  ContextSetter<TweenBind<float>> MenuScrollPosition;
  ContextSetter<int> NavigationToggleIndex{0};
  ContextSetter<bool> VisibleInteractionLock;  // an animation runs: nothing of the pages can be pressed
  ContextSetter<bool> VisibleScrollContent;
  ContextSetter<TweenBind<bool>> VisibleTopBar;
  ContextSetter<bool> PrestigeAlmostThereVisible;

  // ---- Coming home.
  void SetNeedRefreshAdaptableSection(bool needed) { _needRefreshAdaptableSection = needed; }  // prompts and banners
  void SetUnlockedHiddenVehicle(bool unlocked) { _unlockedHiddenVehicle = unlocked; }          // in the last match
  bool CheckAndRestorePrestige();  // shows levels that the saved points lacked
  void RewardOwnedCoinToPlayer();
  void OnRecievedBillingProducts();
  void Shutdown();

 protected:
  Callback<> BackAction() override { return {this, &UIMainScrollView::BackButtonAction}; }

 private:
  void EnterFromGacha();
  void Enter();
  void Exit();
  void PressPlay();
  Routine WaitForLevelLoad();
  void EndOpening();
  void EnableAdaptableSection();
  void ClearPrestigeUI();
  void BackButtonAction();

  ContextSetter<TweenBind<bool>> _VisibleSideBar;
  ContextSetter<bool> _LockScrolling;
  bool _canScrolling = true, _isLocked = false, _isBetweenPages = false;
  bool _needRefreshAdaptableSection = true;
  bool _entryFromGacha = false;
  bool _unlockedHiddenVehicle = false;
  int _prevScreen = 0;
  double _leavesUntil = 0;  // the view begins to move a moment after it was asked to
  int _opening = -1;        // a frame task
  Tween _title;             // slides away
};
