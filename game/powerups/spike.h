// Blades in front of the bonnet. They push away and hurt cars that run into them, but don't hurt cars that have blades
// too. This class checks the cars of one peer; Car checks those of other peers.
#pragma once

#include "game/powerups/toggle_powerup.h"

class BoxCollider;

class Spike final : public TogglePowerup {
 public:
  static void Describe(Description& d);

  int Damage = 10;
  int ModelIndex = 0;

  void Init(Car& owner, int weaponLevel, Type powerupType, int modifierConfiguration) override;
  void OnTriggerBegin(Collider& other) override;
  void OnTriggerStay(Collider& other) override;

 protected:
  void Run() override;
  void OnEnded() override;

 private:
  static constexpr const char* DEPLOY_CLIP = "Deploy";
  struct SpikeModelConfig {
    static void Describe(Description& d);
    Ref<ClipPlayer> weaponAnimation;  // unfolds the blades
    Ref<BoxCollider> boxCollider;     // the area that hurts
    Ref<SceneObject> cosmeticModel;   // the mount on the bonnet
  };
  const SpikeModelConfig& Model() const;
  void UpdateModel();

  std::vector<SpikeModelConfig> _spikeModelConfigs;
};

class SpikeDamageModifier final : public PowerupNumberModifier<Spike, int> {
 public:
  SpikeDamageModifier() : PowerupNumberModifier(&Spike::Damage, 5) {}
};
class SpikeLifetimeModifier final : public PowerupNumberModifier<Spike, float> {
 public:
  SpikeLifetimeModifier() : PowerupNumberModifier(&Spike::LifeTime, 5) {}
};
class SpikeModelModifier final : public PowerupNumberModifier<Spike, int> {
 public:
  SpikeModelModifier() : PowerupNumberModifier(&Spike::ModelIndex, 1) {}
};
