#include "game/vehicles/vehicle_shared_settings.h"

#include "engine/object/describe.h"

REGISTER_TYPE(VehicleSharedSettings)

void VehicleSharedSettings::FlashingSettings::Describe(Description& d) {
  using F = FlashingSettings;
  d.Field("time", &F::time)
      .Field("amplitude", &F::amplitude)
      .Field("intensity", &F::intensity)
      .Field("decay", &F::decay);
}

void VehicleSharedSettings::Describe(Description& d) {
  using S = VehicleSharedSettings;
  d.Field("fearKillTime", &S::fearKillTime)
      .Field("fearKillDistance", &S::fearKillDistance)
      .Field("damageFlashLength", &S::damageFlashLength)
      .Field("damageFlashEase", &S::damageFlashEase)
      .Field("spawnInvincibilityTime", &S::spawnInvincibilityTime)
      .Field("maxClimbAngle", &S::maxClimbAngle)
      .Field("touchPressureLimit", &S::touchPressureLimit)
      .Field("touchPressureStart", &S::touchPressureStart)
      .Field("localFlipForce", &S::localFlipForce)
      .Field("minCollisionForce", &S::minCollisionForce)
      .Field("minHeadOnDistance", &S::minHeadOnDistance)
      .Field("minHeadOnAngle", &S::minHeadOnAngle)
      .Field("stillCollisionVelocity", &S::stillCollisionVelocity)
      .Field("speedDifferenceThresholdCausingCollision", &S::speedDifferenceThresholdCausingCollision)
      .Field("relaviteVelocityThresholdCausingCollision", &S::relaviteVelocityThresholdCausingCollision)
      .Field("drownDamage", &S::drownDamage)
      .Field("wallCollisionDamageWhenSliding", &S::wallCollisionDamageWhenSliding)
      .Field("invincibleTime", &S::invincibleTime)
      .Field("unresponsiveTimeSpike", &S::unresponsiveTimeSpike)
      .Field("originRigidBodyAngularDrag", &S::originRigidBodyAngularDrag)
      .Field("originRigidBodyDrag", &S::originRigidBodyDrag)
      .Field("stopRigidBodyDrag", &S::stopRigidBodyDrag)
      .Field("wallLayerMask", &S::wallLayerMask)
      .Field("pushBackScale", &S::pushBackScale)
      .Field("bumpScale", &S::bumpScale)
      .Field("flashingSettingsForInvincibility", &S::flashingSettingsForInvincibility)
      .Field("flashingSettingsForCollisionDamage", &S::flashingSettingsForCollisionDamage)
      .Field("flashingSettingsForPowerUpDamage", &S::flashingSettingsForPowerUpDamage)
      .Field("spikeCollisionDamageScale", &S::spikeCollisionDamageScale);
}
