#include "game/menu/ui_settings.h"

#include "game/core/string_library.h"
#include "game/menu/ui_languages.h"
#include "game/menu/ui_popup.h"
#include "tests/game/menu/menu_test.h"

class SettingsScreen : public MenuTest {};

TEST_F(SettingsScreen, BackLeadsOneStepAtATime) {
  UISettings& settings = *root.Settings;
  settings.SetVisible(true);
  settings.SetVisible(true);  // twice counts once
  settings.OnCreditsPressed();
  EXPECT_FALSE(settings.Visible());
  root.PressBackButton();
  EXPECT_TRUE(settings.Visible());
  settings.OnLanguagesPressed();
  EXPECT_FALSE(settings.Visible());
  root.PressBackButton();
  EXPECT_FALSE(root.Languages->Visible());
  EXPECT_TRUE(settings.Visible());
  root.PressBackButton();
  EXPECT_FALSE(settings.Visible());
  EXPECT_FALSE(root.HasBackButtonAction());
}

TEST_F(SettingsScreen, AreKept) {
  State().musicOn = State().buttonControls = true;
  root.Settings->SetVisible(true);
  root.Settings->OnMusicPressed();
  root.Settings->OnControlsPressed();
  EXPECT_FALSE(State().musicOn);
  EXPECT_FALSE(State().buttonControls);
  AfterKill([&] { EXPECT_FALSE(State().musicOn || State().buttonControls); });
}

TEST_F(SettingsScreen, PopupCallbackRunsOnce) {
  int answers = 0;
  root.Popup->Confirm({root.Popup.get(), [&](bool) { ++answers; }});
  root.Popup->OnNoPressed();
  root.Popup->Show();
  root.Popup->OnYesPressed();
  EXPECT_EQ(answers, 1);
  root.Popup->Display();
  root.PressBackButton();
  EXPECT_TRUE(root.Popup->Visible());  // it has no button, so it stays
}
