// Values common to all vehicles: the library "Libraries/vehicle-settings-library".
#pragma once

#include "engine/content/layers.h"
#include "engine/time/ease.h"
#include "game/core/script_library.h"

class Description;

class VehicleSharedSettings : public ScriptLibrary<VehicleSharedSettings> {
 public:
  static constexpr const char* LibraryName = "Libraries/vehicle-settings-library";
  static void Describe(Description& d);

  struct FlashingSettings {
    static void Describe(Description& d);
    float time = 0, amplitude = 0, intensity = 0, decay = 0;
  };

  float fearKillTime = 10;  // seconds after the last damage in which its dealer is credited with the death
  // Metres within which a rammer is credited with a later death by barrel, pit, water or wall.
  float fearKillDistance = 20;
  float damageFlashLength = 0.5f;
  Ease damageFlashEase = Ease::OutBounce;
  float spawnInvincibilityTime = 5;  // seconds
  float maxClimbAngle = 60;          // degrees
  float touchPressureLimit = 2;
  float touchPressureStart = 2;
  Vector3 localFlipForce{0, 0, -10};
  float minCollisionForce = 300;
  float minHeadOnDistance = 1;
  float minHeadOnAngle = 10;
  float stillCollisionVelocity = 6;
  float speedDifferenceThresholdCausingCollision = 9;
  float relaviteVelocityThresholdCausingCollision = 6;
  int drownDamage = 50;
  int wallCollisionDamageWhenSliding = 35;
  float invincibleTime = 1;            // seconds after a hit
  float unresponsiveTimeSpike = 0.7f;  // seconds without control after spikes
  float originRigidBodyAngularDrag = 0.25f;
  float originRigidBodyDrag = 0.125f;
  float stopRigidBodyDrag = 0.7f;
  LayerMask wallLayerMask;
  float pushBackScale = 5;
  float bumpScale = 2.5f;
  FlashingSettings flashingSettingsForInvincibility;
  FlashingSettings flashingSettingsForCollisionDamage;
  FlashingSettings flashingSettingsForPowerUpDamage;
  int spikeCollisionDamageScale = 2;
};
