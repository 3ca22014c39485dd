#include "game/powerups/riding_effect.h"

#include "engine/object/scene_object.h"
#include "game/core/object_tracker.h"
#include "game/effects/particle_library.h"

ParticleInstance* PlayEffectOn(Transform& target, int particleId, const Vector3& offset, float seconds) {
  const Vector3 place = target.Position() + offset;
  ParticleInstance* effect = seconds > 0 ? ParticleLibrary::OneShotInstantiate(particleId, place, seconds, {}, false)
                                         : ParticleLibrary::OneShotInstantiate(particleId, place);
  SceneObject* object = effect ? effect->Source() : nullptr;
  auto* tracker = object ? object->Find<ObjectTracker>() : nullptr;
  if (tracker) tracker->Init(&target, offset);
  return effect;
}
