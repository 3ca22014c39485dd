#include "game/arena/props/destructable_object.h"

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/object/scene_object.h"
#include "engine/physics/collider.h"
#include "engine/time/tween.h"
#include "game/core/frame_task_runner.h"
#include "game/effects/particle_instance.h"
#include "game/vehicles/car.h"

REGISTER_TYPE(DestructableObject)

void DestructableObject::Describe(Description& d) { FIELDS(d, DestructableObject, _particle, _easeType, _popBackTime); }

void DestructableObject::OnTriggerBegin(Collider& other) {
  Car* car = other.GetObject().FindUp<Car>();
  if (!car) return;
  car->OnHitProp();
  ParticleInstance* effect = _particle.Spawn(GetTransform().Position());
  if (effect && _particle.AlignRotation()) effect->GetTransform()->SetRotation(GetTransform().Rotation());
  GetObject().Find<Collider>()->SetEnabled(false);
  GetObject().SetActive(false);
  _runnerID = FrameTaskRunner::RunOnce(PopBack(), this);
}

Routine DestructableObject::PopBack() {
  constexpr float Growth = 1;  // seconds
  co_await Seconds(_popBackTime);
  Transform& place = GetTransform();
  const Vector3 size = place.LocalScale();
  GetObject().SetActive(true);
  place.SetLocalScale({});
  GetApp().Part<Tweens>().Scale(place, size, Growth).Ease(_easeType);
  co_await Seconds(Growth);
  place.SetLocalScale(size);
  GetObject().Find<Collider>()->SetEnabled(true);
}

void DestructableObject::OnDestroy() { FrameTaskRunner::DestroyRunner(_runnerID, false); }
