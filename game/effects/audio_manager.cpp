#include "game/effects/audio_manager.h"

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/object/world.h"
#include "game/effects/music_manager.h"

REGISTER_TYPE(AudioManager)

namespace {
PerApp<Ref<AudioManager>> _instance;
}

void AudioManager::Describe(Description& d) { d.Field("musicManager", &AudioManager::musicManager); }

Ref<AudioManager> AudioManager::Instance() {
  Ref<AudioManager>& instance = _instance;
  if (!instance) instance = App::Current().Objects().FindFirst<AudioManager>();
  return instance;
}

void AudioManager::OnCreate() { *_instance = GetApp().Objects().FindFirst<AudioManager>(); }

void AudioManager::OnDestroy() { *_instance = nullptr; }

void AudioManager::UISpark() {}
void AudioManager::ToggleMusic(bool) {}
void AudioManager::ToggleSFX(bool) {}
void AudioManager::ShowAd() {}
void AudioManager::HideAd() {}
void AudioManager::ShowMenu() {}
void AudioManager::HideMenu() {}
void AudioManager::StartGatchaAnimation() {}
void AudioManager::StopGatchaAnimation() {}
void AudioManager::StartPrestigeSequence() {}
void AudioManager::AdvancePrestigeSequence() {}
void AudioManager::StopPrestigeSequence() {}
void AudioManager::CollectCoin() {}
void AudioManager::CollectTrophy(Car&) {}
void AudioManager::DropTrophy(Transform&) {}
void AudioManager::CarBump(const Vector3&, const Vector3&) {}
void AudioManager::CarCrash(const Vector3&, const Vector3&, float) {}
void AudioManager::CarDeath(const Vector3&, AudioDeathType, bool) {}
void AudioManager::UpdateEnginePitch(float, AudioEngineType) {}
void AudioManager::PauseEngines() {}
void AudioManager::UnpauseEngines() {}
void AudioManager::StopAllEngines() {}
void AudioManager::StopAllGameplaySounds() {}
void AudioManager::UpdateSkidSurface(bool, const Vector3&, Transform&, std::span<const SurfaceWeight>) {}
void AudioManager::StartSkid(Transform&) {}
void AudioManager::StopSkid(Transform&) {}
void AudioManager::StartSpecial(Transform&, AudioSpecialType) {}
void AudioManager::StopSpecial(Transform&, AudioSpecialType, float) {}
void AudioManager::StopSpecialInstantly(Transform&, AudioSpecialType) {}
void AudioManager::CollectPowerup(Car&, CollectOutcome) {}
void AudioManager::InitiateQueuedPowerup(const Vector3&) {}
void AudioManager::TriggerPowerup(PowerupType, Transform&, int) {}
void AudioManager::ReTriggerPowerup(PowerupType, Transform&) {}
void AudioManager::DisablePowerup(PowerupType, const Vector3&) {}
void AudioManager::RunSoundLoop(PowerupType, Transform&) {}
void AudioManager::StopSoundLoop(PowerupType, Transform&) {}
void AudioManager::PUFlameThrowerOn(Transform&, bool) {}
void AudioManager::PUFlameThrowerOff(Transform&, bool) {}
void AudioManager::PURailGunFire(const Vector3&, const std::string&) {}
void AudioManager::PUTurret(const Vector3&, const std::string&) {}
void AudioManager::PUTeleportFire(Transform&, bool) {}
void AudioManager::PUTeleportEnd(const Vector3&) {}
void AudioManager::HitHealth(const Vector3&) {}
void AudioManager::BumpEnvironment(AudioMaterial, const Vector3&, float) {}
void AudioManager::DestroyEnvironment(AudioMaterial, const Vector3&, const Vector3&) {}
void AudioManager::EnterPipe(Transform&, bool) {}
void AudioManager::ExitPipe(Transform&, bool) {}
void AudioManager::UpdateRain(float) {}
void AudioManager::StartReverb(float) {}
void AudioManager::StopReverb(float) {}
void AudioManager::InitRoom(const std::string&) {}
void AudioManager::EndRoom() {}
void AudioManager::EndRoomHidden() {}
void AudioManager::LeaveRoom() {}
void AudioManager::PlayMusicMenu() {}
void AudioManager::StartBattle() {}
void AudioManager::EndBattle() {}
void AudioManager::FadeOutMusic(const std::string&, float) {}
void AudioManager::PlaySound(const std::string&, float) {}
void AudioManager::PlaySoundAtTransformAndForget(const std::string&, Transform&) {}
void AudioManager::PlayParticleSound(const std::string&, Transform&, float) {}
bool AudioManager::IsPositionOnScreen(const Vector3&) const { return false; }
void AudioManager::PlayWith(const std::string&, Transform&) {}
void AudioManager::Stop(const std::string&, Transform&) {}
void AudioManager::EndPrivateMatch(const std::string&) {}
void AudioManager::Play(const std::string&, float, Pitch) {}
void AudioManager::PlayAt(const std::string&, const Vector3&, float, Pitch) {}
void AudioManager::PlayOf(const std::string&, Transform&, float, Pitch) {}
