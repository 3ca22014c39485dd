#include "game/powerups/spike.h"

#include "engine/animation/clip_player.h"
#include "engine/physics/collider.h"
#include "game/core/utils.h"
#include "game/vehicles/car.h"

REGISTER_TYPE(Spike)
REGISTER_TYPE(SpikeDamageModifier)
REGISTER_TYPE(SpikeLifetimeModifier)
REGISTER_TYPE(SpikeModelModifier)

void Spike::Describe(Description& d) {
  TogglePowerup::Describe(d);
  d.Field("_damage", &Spike::Damage);
  FIELDS(d, Spike, _spikeModelConfigs);
  d.Field("_modelIndex", &Spike::ModelIndex);
}

void Spike::SpikeModelConfig::Describe(Description& d) {
  FIELDS(d, SpikeModelConfig, weaponAnimation, boxCollider, cosmeticModel);
}

const Spike::SpikeModelConfig& Spike::Model() const { return Utils::GetIndexClamped(_spikeModelConfigs, ModelIndex); }

void Spike::Init(Car& owner, int weaponLevel, Type powerupType, int modifierConfiguration) {
  TogglePowerup::Init(owner, weaponLevel, powerupType, modifierConfiguration);
  UpdateModel();
  const SpikeModelConfig& model = Model();
  if (model.weaponAnimation) model.weaponAnimation->Play(DEPLOY_CLIP);
  if (!model.cosmeticModel) return;
  const Transform& car = owner.GetTransform();
  model.cosmeticModel->GetTransform().SetPosition(car.Position() + car.Rotation() * owner.GetAttachPoint("hood"));
}

void Spike::UpdateModel() {
  const SpikeModelConfig& used = Model();
  for (auto& model : _spikeModelConfigs) {
    const bool isUsed = &model == &used;
    if (model.boxCollider) model.boxCollider->GetObject().SetActive(isUsed);
    if (model.weaponAnimation) model.weaponAnimation->GetObject().SetActive(isUsed);
    Show(model.cosmeticModel, isUsed);
  }
}

void Spike::Run() {
  const BoxCollider& box = *Model().boxCollider;
  const Transform& place = box.GetTransform();
  const Vector3 centre = Owner()->GetTransform().InverseTransformPoint(place.TransformPoint(box.Centre()));
  Owner()->EnableSpike(centre, Scale(box.Size() / 2, place.Scale()), Damage);
  TogglePowerup::Run();
}

void Spike::OnEnded() {
  Owner()->DisableSpike();
  Show(Model().cosmeticModel, false);
  TogglePowerup::OnEnded();
}

void Spike::OnTriggerBegin(Collider& other) {
  Car* touched = other.GetObject().FindUp<Car>();
  if (!touched || touched == Owner() || !Owner()->HasSpike()) return;
  if (!touched->LocalControl() || !Owner()->LocalControl()) return;
  const bool isSpike = other.GetObject().FindUp<Spike>();
  touched->PerformSpikeDamage(*Owner(), GetTransform().Position(), !isSpike, Damage,
                              touched->VelocityVector() - Owner()->VelocityVector());
}

// A car that still flies off from the last push gets no other one.
void Spike::OnTriggerStay(Collider& other) {
  const Car* touched = other.GetObject().FindUp<Car>();
  if (touched && !touched->KillForwardForce()) OnTriggerBegin(other);
}
