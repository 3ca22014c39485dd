#include "game/effects/audio_collider.h"

#include "engine/object/describe.h"
#include "engine/physics/collider.h"
#include "engine/physics/contact.h"
#include "game/effects/audio_manager.h"
#include "game/vehicles/car.h"

REGISTER_TYPE(AudioCollider)

void AudioCollider::Init(Car& vehicle) { _vehicle = vehicle; }

void AudioCollider::OnContactBegin(const Contact& contact) {
  const auto* prop = contact.collider.GetObject().FindUp<SoundingProp>();
  auto audio = AudioManager::Instance();
  if (!prop || !audio) return;
  audio->BumpEnvironment(prop->SoundMaterial(), GetTransform().Position(), _vehicle->Velocity());
}
