// A vehicle shown in a menu: its model with the skin or material that it wears.
#pragma once

#include <string>

#include "engine/object/ref.h"
#include "game/ui_framework/context.h"

class Material;
class Texture;

class VehicleDisplay : public UIContext {
 public:
  virtual std::string ModelName() const = 0;  // the name of the vehicle
  virtual void SetSkin(Ref<Texture> skin) = 0;
  virtual void SetCustomMaterial(Ref<Material> material) = 0;
  virtual void ResetMaterial() = 0;  // back to the one of its present state
};
