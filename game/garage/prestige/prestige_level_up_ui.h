// Texts and buttons over the crate of a level-up. Also controls the timing, and handles taps depending on the state.
#pragma once

#include <string>

#include "engine/object/event.h"
#include "engine/time/routine.h"
#include "game/ui_framework/context.h"
#include "game/ui_framework/context_values.h"

class LeveledPowerup;
class PrestigeAnimationBinding;
struct VehicleDefinition;

class PrestigeLevelUpUIContext : public UIContext {
 public:
  const ContextMembers& Members() const override;

  Pushed<bool> LevelUpVisible, LevelUpNumberVisible;
  Pushed<bool> TapHintVisible;  // after a while, asks for a tap to continue
  Pushed<int> LevelNumber;
  Pushed<bool> PowerupVisible, PowerupLevelVisible, PowerupDescriptionVisible;
  Pushed<std::string> PowerupName, PowerupLevel, PowerupDescription;
  Pushed<bool> SkinVisible, SkinDescriptionVisible;
  Pushed<bool> VehicleVisible, VehicleNameVisible;
  Pushed<std::string> VehicleName;
  Pushed<bool> ClickZoneVisible;  // a tap anywhere continues; otherwise only the buttons do

  void OnClickScreen() { OnScreenPressed(); }
  void OnPlayPressed() { OnPlayButtonPressed(); }
  void OnHomePressed() { OnHomeButtonPressed(); }
  void OnGachaPressed() { OnGachaButtonPressed(); }
  Event<> OnScreenPressed, OnPlayButtonPressed, OnHomeButtonPressed, OnGachaButtonPressed;
};

class PrestigeLevelUpUIView : public Referable {
 public:
  explicit PrestigeLevelUpUIView(PrestigeLevelUpUIContext& context) : _context(context) {}
  void Initialise(Ref<PrestigeAnimationBinding> animationSettings);
  void Shutdown();

  // Each replaces what was shown before.
  void ShowIntro(int level);  // from 0
  void ShowPowerup(const LeveledPowerup& powerup, int powerupLevel);
  void ShowVehicle(const VehicleDefinition& vehicle);
  void ShowSkin();
  void ShowGems();              // for a level without other prizes
  void SkipCurrentAnimation();  // to its end
  void OnReturnToMainMenu();
  void OnBackPressed();                                                // continues, as there is no step back
  bool CanAdvance() const { return _coroutineId == NO_COROUTINE_ID; }  // no animation is running

  Event<> OnClickAdvance, OnClickHome, OnClickGacha, OnClickSelectCar, OnSkip;
  Event<> OnTriggerDeployCrate, OnTriggerShowGems;

 private:
  static constexpr int NO_COROUTINE_ID = -1;
  enum class AnimatingState { NotAnimating, Intro, Powerup, Skin, Vehicle, Gems };

  void Clear();
  void Begin(AnimatingState state, Routine animation);
  void End();
  Routine AnimateIntro();
  Routine AnimatePrize(AnimatingState prize);
  void ShowPanel(AnimatingState prize, bool visible);
  void ShowWords(AnimatingState prize, bool visible);
  Routine AnimateGems();

  bool CanClick() const;
  void OnScreenPressed();
  void OnHomePressed();
  void OnGachaPressed();
  void OnPlayPressed();

  PrestigeLevelUpUIContext& _context;
  Ref<PrestigeAnimationBinding> _animationSettings;
  int _coroutineId = NO_COROUTINE_ID;
  AnimatingState _animationState = AnimatingState::NotAnimating;
  double _lastClickTime = 0;  // real time of the last tap that counted
};
