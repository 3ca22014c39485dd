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
  float spawnInvincibilityTime = 5;  // seconds
  float maxClimbAngle = 60;          // degrees; 60 ends the drive where the car points more than 30 up or down
  float touchPressureLimit = 2;
  float touchPressureStart = 2;
  float stillCollisionVelocity = 6;
  float speedDifferenceThresholdCausingCollision = 9;
  float relaviteVelocityThresholdCausingCollision = 6;
  int drownDamage = 50;
  float invincibleTime = 1;            // seconds after a hit
  float unresponsiveTimeSpike = 0.7f;  // seconds without control after spikes
  float originRigidBodyAngularDrag = 0.25f;
  float originRigidBodyDrag = 0.125f;
  float pushBackScale = 5;
  FlashingSettings flashingSettingsForInvincibility;
  FlashingSettings flashingSettingsForCollisionDamage;
  FlashingSettings flashingSettingsForPowerUpDamage;

  // Accepted from files, but unused.
  float damageFlashLength = 0.5f;
  Ease damageFlashEase = Ease::OutBounce;
  Vector3 localFlipForce{0, 0, -10};
  float minCollisionForce = 300, minHeadOnDistance = 1, minHeadOnAngle = 10;
  int wallCollisionDamageWhenSliding = 35, spikeCollisionDamageScale = 2;
  float stopRigidBodyDrag = 0.7f, bumpScale = 2.5f;
  LayerMask wallLayerMask;
};
