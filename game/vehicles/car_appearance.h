// How a car looks: its skin, the flash when it is hurt, whether it is seen at all, the dirt that it throws up.
#pragma once

#include <vector>

#include "engine/object/ref.h"
#include "game/core/car_types.h"
#include "game/vehicles/vehicle_shared_settings.h"

class Car;
class Material;
class Renderer;
class Texture;
class ShaderParameters;
class VehicleSkin;

class CarAppearance {
 public:
  explicit CarAppearance(Car& car) : _car(car) {}
  void Prepare();

  bool IsVisible() const { return _visible; }
  void SetVisible(bool visible);
  void NoteVisible() { _visible = true; }

  void Wear(const VehicleSkin& skin);
  void WearOil();

  void FlashFor(DamageContext context);
  void Flash(const VehicleSharedSettings::FlashingSettings& settings);
  void SetFlashAmount(float amount);

  void SetTrackParticles(float rate);
  void ClearTrackParticles();

 private:
  void SetDecal(Texture* texture, Material* material);
  template <class F>
  void Paint(F change);

  Car& _car;
  bool _visible = false;
  float _flashAmount = 0;
  std::vector<Ref<Renderer>> _meshRenderers;  // of the body, except lamps, tyres and other parts without a skin
};
