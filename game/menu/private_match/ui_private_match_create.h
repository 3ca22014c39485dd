// Creates a private match: arena, mode, goal and time.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/object/scene_object.h"
#include "game/menu/private_match/ui_private_match_context.h"
#include "game/ui_framework/context_list.h"

class UIPrivateMatchCreate : public UIPrivateMatchContext {
 public:
  // One choice, with a list to choose from that opens when it is pressed.
  class UIOption : public UIContext {
   public:
    class Option : public UIContext {
     public:
      const ContextMembers& Members() const override;
      void OnPressed() { onPressed(); }
      ContextSetter<std::string> TextLabel;
      Callback<> onPressed;
    };

    explicit UIOption(Callback<> onOpen) : _onOpen(std::move(onOpen)) {}
    const ContextMembers& Members() const override;
    void Set(const std::vector<std::string>& options, int startOption, Callback<int> onOptionChanged);
    void OnPressed();

    ReadBack<Ref<SceneObject>> PickerObject;
    ContextSetter<std::string> TextSelectedOption;
    ContextSetter<bool> VisibleOptions{false};
    ContextList<Option> ListOptions;

   private:
    Callback<> _onOpen;  // closes the other lists
  };

  explicit UIPrivateMatchCreate(UIMainMenuBinding& parentBinding);
  const ContextMembers& Members() const override;

  void GenerateOptions();  // also after a change of the language
  void OnStartPressed();
  void OnClosePressed() { SetVisible(false); }
  void OnPressedBG() { HideAll(); }

  UIOption MapOption, TimeOption, ModeOption, GoalOption;

 protected:
  void OnVisibilityChanged(bool visible) override;
  Callback<> BackAction() override { return {this, &UIPrivateMatchCreate::OnBackKey}; }

 private:
  using GameModes = PrivateMatchSettings::GameModes;
  void OnBackKey();
  void HideAll();
  void RefreshGoals();
  void GenerateCode();
  Routine CreateRoom();
  void OnCreateRoomFinished(bool success, int errorCode);
  void ShowAgain(const std::string& reason);

  int _selectedMap = 0, _selectedTime = 0, _selectedKills = 0, _selectedCrowns = 0;  // indices into their lists
  GameModes _selectedGameMode = GameModes::DeathMatch;
  std::string _code;
  int _createRoomRoutineID = -1;  // a frame task
};
