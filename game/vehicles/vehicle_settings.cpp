#include "game/vehicles/vehicle_settings.h"

#include "engine/object/describe.h"

REGISTER_TYPE(VehicleSettings)
REGISTER_TYPE(VehicleSettingsModifier)

void VehicleSettings::DamageTier::Describe(Description& d) { FIELDS(d, DamageTier, maxSpeedRange, damage); }

void VehicleSettings::PowerupSubstitution::Describe(Description& d) {
  FIELDS(d, PowerupSubstitution, originType, substitutionType);
}

void VehicleSettings::Describe(Description& d) {
  using S = VehicleSettings;
  FIELDS(d, S, _maxHealth, sharpTurnReverseAmount, sharpTurnSpeed, straightBrakeLimit, straightBrakeMultipler,
         maxSteeringTorque, handbrakeTurnMultiplier, powerRatio, maxVelocity, forceMultipler, reverseForce,
         downForceMultiplier, wheelGrip, turningCircle, slipLimit, _wheelRadiusMultipler, brakeCurve, accelerationCurve,
         reverseAccelerationCurve, slipCurve, impactFalloff, artificialTorqueForce, artificialImpactForce,
         damageFrontToBody, damageFrontToFront, damageBodyToBody, collisionDamage, collisionDamageDeduction,
         impluseCalculationMass, angularDragOverrideWhenCollision, dragOverrideWhenCollision, powerupImmunisationTypes,
         unresponsiveTimeAfterCollision, reverseLimit, damageTiers, _powerups, _engineType, _engineTorqueCurve,
         _engineNoiseDamp, _turnPitchDrop, _gears, _gearRatio, _modulationStrength, _modulationSpeed, _showPitchGraph,
         _specialType, powerupSubstitutions, powerupProbabilityBoost, vehicleMassTag, landMineAlertRadius);
}

void VehicleSettingsModifier::Describe(Description& d) {
  using M = VehicleSettingsModifier;
  FIELDS(d, M, baseSettings, overwriteMaxLife, _maxLife, overwriteSharpTurnReverseAmount, sharpTurnReverseAmount,
         overwriteSharpTurnSpeed, sharpTurnSpeed, overwriteBreakCurve, breakCurve, overwriteAcclerationCurve,
         accelerationCurve, overwriteReverseAccelerationCurve, reverseAccelerationCurve,
         overwriteCollisionDamageDeduction, _collisionDamageDeduction, overwritePowerupImmunisationType,
         _powerupImmunisationTypes, maxSteeringTorqueModifier, handbrakeTurnMultiplierModifier, maxVelocityModifier,
         turningCircleModifier, wheelGripMultiplier, slipLimitModifier, impluseCalculationMassModifier,
         dragOverrideWhenCollisionModifier, overwriteDamage, collisionDamageOverwrite, _overwriteWheelRadius,
         _wheelRadiusMultipler, _overwriteEngineType, _engineType, _overwriteSpecialType, _specialType,
         _overrideEngineTorqueCurve, _engineTorqueCurve, _overrideEngineNoiseDamp, _engineNoiseDamp,
         _overrideTurnPitchDrop, _turnPitchDrop, _overrideGears, _gears, _overrideGearRatio, _gearRatio,
         _overrideModulationStrength, _modulationStrength, _overrideModulationSpeed, _modulationSpeed,
         _powerupSubstitutions, overwritePowerupSubstitutions, _powerupProbabilityBoost,
         overwritePowerupProbabilityBoost, _vehicleMassTag, overrideVehicleMassTag, _unresponsiveTimeAfterCollision,
         overrideUnresponsiveTimeAfterCollision, _landMineAlertRadius, overrideLandMineAlertRadius);
}
