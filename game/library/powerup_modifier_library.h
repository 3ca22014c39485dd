// The modifiers that power-ups offer, as the player sees them: the library "Libraries/powerup-modifier-library".
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/ui/sprite.h"
#include "game/core/script_library.h"

class Description;

class PowerupStatsModifierLibrary : public ScriptLibrary<PowerupStatsModifierLibrary> {
 public:
  static constexpr const char* LibraryName = "Libraries/powerup-modifier-library";
  static void Describe(Description& d);

  struct ModifierDefinition {
    static void Describe(Description& d);
    std::string id;
    Ref<Sprite> icon;
    std::string LocKey() const { return "power_modifier_" + id; }  // of its text
  };
  const ModifierDefinition* GetModifierDefinition(std::string_view id) const;  // ignoring case; null if unknown

 private:
  std::vector<ModifierDefinition> _modifierDefinitions;
};
