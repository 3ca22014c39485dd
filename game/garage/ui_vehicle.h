// Icon of a vehicle in a list, for screens without room for 3D models.
#pragma once

#include <string>

#include "engine/math/vector.h"
#include "engine/render/texture.h"
#include "game/ui_framework/context_list.h"

class SceneObject;
struct VehicleDefinition;

class UIVehicle : public UIContext {
 public:
  // Adds an icon to the list. A null definition stands for any vehicle.
  static UIVehicle& AddTo(ContextList<UIVehicle>& list, const VehicleDefinition* definition);
  explicit UIVehicle(const VehicleDefinition* definition) : _definition(definition) {}
  const ContextMembers& Members() const override;

  Pushed<bool> Locked{true};
  Pushed<Ref<Texture>> Sprite;
  void SetTextLevel(int level) { TextLevel = std::to_string(level); }
  Pushed<bool> Selected;
  PushedReadBack<Ref<SceneObject>> VehicleGO;
  PushedReadBack<Vector3> ImageScale;
  PushedReadBack<Vector2> LayoutMinSize;

  bool IsRandom() const { return !_definition; }
  const VehicleDefinition* Definition() const { return _definition; }

 private:
  const VehicleDefinition* const _definition;
  Pushed<std::string> TextLevel;
};
