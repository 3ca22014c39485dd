/*
 * Both components work alike: OnStart subscribes Apply to onLanguageChanged and also calls it
 * once, because the event alone would leave the current language unapplied until the next change.
 * OnDestroy removes the same pair of object and method, so that the event no longer calls a
 * component that is gone.
 */
#include "game/core/language_components.h"

#include <algorithm>

#include "engine/device/texts.h"
#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "game/core/string_extensions.h"

REGISTER_TYPE(LanguageSpecificEnabled)
REGISTER_TYPE(LanguageSpecificOffset)

void LanguageSpecificEnabled::EnabledBinding::Describe(Description& d) { FIELDS(d, EnabledBinding, language, enabled); }

void LanguageSpecificEnabled::Describe(Description& d) { FIELDS(d, LanguageSpecificEnabled, _bindings); }

void LanguageSpecificEnabled::OnStart() {
  GetApp().Part<Texts>().onLanguageChanged.Add(this, &LanguageSpecificEnabled::Apply);
  Apply();
}

void LanguageSpecificEnabled::OnDestroy() {
  GetApp().Part<Texts>().onLanguageChanged.Remove(this, &LanguageSpecificEnabled::Apply);
}

void LanguageSpecificEnabled::Apply() {
  const std::string language = GetApp().Part<Texts>().CurrentLanguage();
  // While no language is known, the objects keep the state they have.
  if (language.empty()) return;
  for (auto& binding : _bindings) {
    // An object whose language does not match is switched off. If it stands in several bindings,
    // the last one decides.
    if (binding.enabled) binding.enabled->SetActive(FastCompare(binding.language, language));
  }
}

void LanguageSpecificOffset::OffsetBinding::Describe(Description& d) { FIELDS(d, OffsetBinding, languages, offset); }

void LanguageSpecificOffset::Describe(Description& d) { FIELDS(d, LanguageSpecificOffset, _bindings); }

void LanguageSpecificOffset::OnStart() {
  const Vector3 place = GetTransform().LocalPosition();
  // Stored before the first Apply, since every offset is added to this place and not to the
  // current one: from x 10, offsets 5 and then 2 give 15 and then 12, not 17.
  _initialPos = {place.x, place.y};
  GetApp().Part<Texts>().onLanguageChanged.Add(this, &LanguageSpecificOffset::Apply);
  Apply();
}

void LanguageSpecificOffset::OnDestroy() {
  GetApp().Part<Texts>().onLanguageChanged.Remove(this, &LanguageSpecificOffset::Apply);
}

void LanguageSpecificOffset::Apply() {
  const Vector2 place = _initialPos + GetOffset(GetApp().Part<Texts>().CurrentLanguage());
  GetTransform().SetLocalPosition({place.x, place.y, 0});
}

Vector2 LanguageSpecificOffset::GetOffset(std::string_view language) const {
  if (language.empty()) return {};
  for (auto& binding : _bindings) {
    const bool fits = std::any_of(binding.languages.begin(), binding.languages.end(),
                                  [&](const std::string& one) { return FastCompare(one, language); });
    if (fits) return binding.offset;
  }
  return {};
}
