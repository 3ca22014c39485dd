// Blades before the bonnet. Whoever runs into them is pushed away and hurt, but for others with blades of their own.
// The car checks that with cars of other peers; this does among the cars of one peer.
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
    Ref<ClipPlayer> weaponAnimation;  // unfolds them
    Ref<BoxCollider> boxCollider;     // where they hurt
    Ref<SceneObject> cosmeticModel;   // what holds them, on the bonnet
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
