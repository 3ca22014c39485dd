#include "game/effects/audio_collider.h"

#include "engine/object/describe.h"

REGISTER_TYPE(AudioCollider)

void AudioCollider::Init(Car&) {}
