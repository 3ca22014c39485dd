// Sounds of the arena and its props.
#include <algorithm>

#include "engine/audio/sounds.h"
#include "engine/math/scalar.h"
#include "engine/object/app.h"
#include "game/effects/audio_manager.h"

namespace {

struct MaterialSounds {
  const char *bump, *broken;
  float pitch = 1;  // of the breaking sound
};
constexpr MaterialSounds Materials[] = {{"", ""},  // indexed by AudioMaterial
                                        {"EnvBumpRock", "EnvBreakRock"},
                                        {"EnvBumpMetal", ""},
                                        {"EnvBumpWood", "EnvBreakWood"},
                                        {"EnvBumpCeramic", "EnvBreakCeramic", 0.9f},
                                        {"EnvBumpCardboard", ""},
                                        {"EnvBumpRubber", ""},
                                        {"EnvBumpWood", "EnvBreakWoodBig"},
                                        {"EnvBumpVoxel", "EnvBreakVoxel"},
                                        {"EnvBumpVoxel", "EnvBreakVoxel"}};

const MaterialSounds& SoundsOf(AudioTypes::AudioMaterial material) {
  return Materials[IsMemberOf(material) ? static_cast<size_t>(material) : 0];
}

}  // namespace

void AudioManager::BumpEnvironment(AudioMaterial audioMaterial, const Vector3& pos, float velocity) {
  if (IsPositionOnScreen(pos)) PlayAt(SoundsOf(audioMaterial).bump, pos, Clamp01(velocity * 0.05f) * 0.7f);
}

void AudioManager::DestroyEnvironment(AudioMaterial audioMaterial, const Vector3& pos, const Vector3& size) {
  if (audioMaterial == AudioMaterial::none || !IsMemberOf(audioMaterial)) return;
  const MaterialSounds& sounds = SoundsOf(audioMaterial);
  if (!*sounds.broken) return GetApp().log.Info("No destroy sound exists for " + NameOf(audioMaterial));
  float big = 1;
  if (size != Vector3::Zero) {
    big = Clamp01(size.x * size.y * size.z * 0.01f) * GetApp().decoration.Range(0.95f, 1.15f);
    if (big > 0.5f) PlayAt(sounds.broken, pos);
  }
  PlayAt(sounds.broken, pos, std::min(big + 0.75f, 1.0f), sounds.pitch * (1.25f - big));
}

void AudioManager::EnterPipe(Transform& tf, bool isPlayerCar) {
  PlayOf("PipeEnter", tf);
  if (!soundOn || !isPlayerCar) return;
  PlayWith("PipeInterior", tf);
  MixSound("menuOn", 0.1f);
}

void AudioManager::ExitPipe(Transform& tf, bool isPlayerCar) {
  PlayOf("PipeExit", tf);
  if (!isPlayerCar) return;
  Stop("PipeInterior", tf);  // also while sounds are off, as the player may turn them on again
  MixSound("menuOff", 0.1f);
}

void AudioManager::UpdateRain(float intensity) { GetApp().Part<Sounds>().SetVolume("AmbRain", intensity); }
