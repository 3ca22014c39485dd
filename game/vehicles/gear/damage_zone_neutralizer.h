// A fire engine's gear: puts out fires nearby, and sounds its siren for some seconds when something burns around it.
#pragma once

#include "game/effects/audio_types.h"
#include "game/vehicles/damage_zone_neutralizer_base.h"

class DamageZoneNeutralizer final : public DamageZoneNeutralizerBase {
 public:
  static void Describe(Description& d);

  bool IsOwnedBy(const Car& owner) const override { return _ownerVehicle == &owner; }
  void SwitchAlarm(bool on);

  void OnEnable() override { Start(Watch()); }
  void OnDisable() override;

 private:
  Routine Watch();
  Routine SoundAlarm();
  bool IsDangerNear() const;

  float _alarmRange = 10;    // metres
  float _alarmPlaytime = 5;  // seconds
  Ref<Car> _ownerVehicle;
  AudioTypes::AudioSpecialType _alarmType = AudioTypes::AudioSpecialType::siren;
  bool _inAlarm = false;
  RoutineHandle _alarm;
};
