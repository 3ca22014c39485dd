#include "game/menu/ui_languages.h"

#include "engine/device/texts.h"
#include "engine/object/app.h"
#include "game/core/string_library.h"
#include "game/ui_framework/context_members.h"

BINDABLE(UILanguage, UIContext, TextName, VisibleChosen, OnPressed)
BINDABLE(UILanguages, UIAbstractContext, LanguageSelection, OnBackPressed)

void UILanguages::OnVisibilityChanged(bool visible) {
  if (!visible) return;
  LanguageSelection.Clear();
  const Texts& texts = App::Current().Part<Texts>();
  for (const std::string& name : StringLibrary::AvailableLanguages()) {
    const Callback<std::string> choose(this, &UILanguages::LanguageSelectionChanged);
    UILanguage& row = LanguageSelection.Add(std::make_shared<UILanguage>(choose, name));
    row.TextName = texts.OwnName(name);
    row.VisibleChosen = name == StringLibrary::CurrentLanguage();
  }
}

void UILanguages::LanguageSelectionChanged(std::string name) {
  StringLibrary::SetCurrentLanguage(name);
  OnBackPressed();
}
