// Components that adapt to the player's language.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/math/vector.h"
#include "engine/object/component.h"
#include "engine/object/scene_object.h"

class Description;
class RectTransform;

// Switches objects on in one language only.
class LanguageSpecificEnabled : public Component {
 public:
  static void Describe(Description& d);
  void OnStart() override;
  void OnDestroy() override;

 private:
  struct EnabledBinding {
    static void Describe(Description& d);
    std::string language;  // compared ignoring case
    Ref<SceneObject> enabled;
  };
  void Apply();

  std::vector<EnabledBinding> _bindings;
};

// Moves a rectangle where a language needs it elsewhere.
class LanguageSpecificOffset : public Component {
 public:
  static void Describe(Description& d);
  void OnStart() override;
  void OnDestroy() override;
  Vector2 GetOffset(std::string_view language) const;  // of the first matching binding, or zero

 private:
  struct OffsetBinding {
    static void Describe(Description& d);
    std::vector<std::string> languages;
    Vector2 offset;
  };
  void Apply();

  std::vector<OffsetBinding> _bindings;
  Vector2 _initialPos;
};
