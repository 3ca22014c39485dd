#include "game/vehicles/vehicle_shared_settings.h"

#include "engine/object/describe.h"

REGISTER_TYPE(VehicleSharedSettings)

void VehicleSharedSettings::FlashingSettings::Describe(Description& d) {
  using F = FlashingSettings;
  FIELDS(d, F, time, amplitude, intensity, decay);
}

void VehicleSharedSettings::Describe(Description& d) {
  using S = VehicleSharedSettings;
  FIELDS(d, S, fearKillTime, fearKillDistance, damageFlashLength, damageFlashEase, spawnInvincibilityTime,
         maxClimbAngle, touchPressureLimit, touchPressureStart, localFlipForce, minCollisionForce, minHeadOnDistance,
         minHeadOnAngle, stillCollisionVelocity, speedDifferenceThresholdCausingCollision,
         relaviteVelocityThresholdCausingCollision, drownDamage, wallCollisionDamageWhenSliding, invincibleTime,
         unresponsiveTimeSpike, originRigidBodyAngularDrag, originRigidBodyDrag, stopRigidBodyDrag, wallLayerMask,
         pushBackScale, bumpScale, flashingSettingsForInvincibility, flashingSettingsForCollisionDamage,
         flashingSettingsForPowerUpDamage, spikeCollisionDamageScale);
}
