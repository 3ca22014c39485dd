#include "game/arena/indicators/totem_poles.h"

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/physics/rigid_body.h"
#include "engine/time/tween.h"
#include "game/core/utils.h"
#include "game/vehicles/car.h"

REGISTER_TYPE(TotemPoles)

void TotemPoles::PoleSegment::Describe(Description& d) { FIELDS(d, PoleSegment, poleSegement, replacement); }

void TotemPoles::Describe(Description& d) { FIELDS(d, TotemPoles, _poleSegments, _replacementLifeTime); }

void TotemPoles::OnStart() {
  _car = GetObject().Find<Car>();
  _carHistoryHealth = _car->Health();
  _healthPerSegment = static_cast<float>(_carHistoryHealth) / static_cast<float>(_poleSegments.size() + 1);
}

void TotemPoles::OnFrame() {
  const int health = _car->Health();
  if (health != _carHistoryHealth) UpdatePoleSegment(std::exchange(_carHistoryHealth, health), health);
}

void TotemPoles::UpdatePoleSegment(int oldHealth, int health) {
  for (size_t i = 0; i < _poleSegments.size(); ++i) {
    const float threshold = static_cast<float>(i + 1) * _healthPerSegment;
    const bool had = static_cast<float>(oldHealth) > threshold, has = static_cast<float>(health) > threshold;
    SceneObject& segment = *_poleSegments[i].poleSegement;
    if (has && !had) {
      segment.SetActive(true);
      segment.GetTransform().SetLocalScale({});
      GetApp().Part<Tweens>().Scale(segment.GetTransform(), {1, 1, 1}, 0.5f);
    } else if (had && !has) {
      segment.SetActive(false);
      if (_poleSegments[i].replacement) Drop(_poleSegments[i], i == 0);
    }
  }
}

void TotemPoles::Drop(const PoleSegment& segment, bool isLowest) {
  const Transform& place = segment.poleSegement->GetTransform();
  const Vector3 position = place.Position() + (isLowest ? Vector3::Up : Vector3::Zero);
  SceneObject& fallen = Instantiate(*segment.replacement, position, place.Rotation());
  GetApp().Part<Tweens>().Scale(fallen.GetTransform(), {}, 0.5f).Ease(Ease::InOutQuad).Delay(_replacementLifeTime - 1);
  if (auto* body = fallen.Find<RigidBody>()) {
    body->SetVelocity(_car->VelocityVector());
    body->SetSpin(_car->RigidBody().Spin());
    body->AddForce(Vector3::Up * 5);
  }
  Utils::RunDelayedAction(&fallen, {&fallen, [&fallen] { Destroy(fallen); }}, _replacementLifeTime);
}
