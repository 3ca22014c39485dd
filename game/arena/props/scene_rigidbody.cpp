#include "game/arena/props/scene_rigidbody.h"

#include <algorithm>

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/object/scene_object.h"
#include "engine/physics/collider.h"
#include "engine/physics/contact.h"
#include "engine/physics/physics.h"
#include "engine/physics/rigid_body.h"
#include "game/core/frame_task_runner.h"
#include "game/core/utils.h"
#include "game/effects/audio_manager.h"
#include "game/vehicles/car.h"

REGISTER_TYPE(SceneRigidbody)

namespace {
constexpr float ShrinkTime = 0.5f;  // seconds
constexpr float RestoreTime = 1;    // real seconds until it can be broken again
}  // namespace

void SceneRigidbody::Describe(Description& d) {
  using S = SceneRigidbody;
  FIELDS(d, S, _restorePositionTimer, _lifeTime, _explosiveForce, _explosiveRadius, _particle, _audioMaterial,
         _onCarHitProp, _onBreak, _onRestore, _resetLifeTimeOnCollision);
}

void SceneRigidbody::OnCreate() {
  for (Collider* collider : GetObject().FindAllDown<Collider>(SceneObject::Search::All)) {
    const Transform& place = collider->GetTransform();
    auto* body = collider->GetObject().Find<RigidBody>();
    _pieces.push_back({collider, body, place.LocalPosition(), place.LocalRotation(), place.LocalScale()});
    if (body) {
      body->SetInterpolated(true);
      body->SetSolverIterations(3);
    }
    MakeSolid(_pieces.back(), false);
  }
}

// Disables the pieces' colliders while the prop is whole: only its own trigger is needed, and they would cost time.
void SceneRigidbody::MakeSolid(const Piece& piece, bool solid) const {
  piece.collider->SetTrigger(!solid);
  if (!piece.body) return;
  piece.body->SetKinematic(!solid);
  if (&piece.collider->GetObject() != &GetObject()) piece.collider->SetEnabled(solid);
}

// ---- Breaking.

void SceneRigidbody::OnTriggerBegin(Collider& other) {
  if (_hit) return;
  if (Car* car = other.GetObject().FindUp<Car>()) {
    _particle.Spawn(GetTransform().Position());
    car->OnHitProp();
    _onCarHitProp(car, this);
  }
  if (other.GetObject().Layer() == GetApp().Part<Physics>().GetLayers().Number("rb collider")) {
    DestroyObject(other.GetTransform().Position(), _explosiveForce, _explosiveRadius);
  }
}

void SceneRigidbody::DestroyObject(const Vector3& position, float explosiveForce, float explosiveRadius) {
  if (_hit) return;
  _hit = true;
  _onBreak();
  const bool isInPieces = _pieces.size() >= 2;
  const bool flies = !isInPieces || !GetApp().Settings().unattended;  // pieces are only visual
  for (const Piece& piece : _pieces) {
    if (!piece.body || !flies) continue;
    MakeSolid(piece, true);
    piece.body->AddExplosionForce(explosiveForce, position, explosiveRadius);
  }
  HideLater();
  if (isInPieces) PlayBreak();
}

void SceneRigidbody::PlayBreak() const {
  const auto* box = GetObject().Find<BoxCollider>();
  const Vector3 size = box ? Scale(box->Size(), GetTransform().Scale()) : Vector3::One;
  if (auto audio = AudioManager::Instance()) audio->DestroyEnvironment(_audioMaterial, GetTransform().Position(), size);
}

bool SceneRigidbody::IsHeldBy(const Collider& other) const {
  const Car* car = _hit && _resetLifeTimeOnCollision ? other.GetObject().FindUp<Car>() : nullptr;
  return car && car->IsLocalPlayer();
}

void SceneRigidbody::OnContactBegin(const Contact& contact) {
  if (IsHeldBy(contact.collider)) _hiding.Kill();
}

void SceneRigidbody::OnContactEnd(Collider& other) {
  if (IsHeldBy(other)) HideLater();
}

// ---- Hiding and restoring.

void SceneRigidbody::HideLater() {
  _hiding.Kill();
  _hiding = Utils::RunDelayedAction(this, {this, &SceneRigidbody::Hide}, _lifeTime);
}

void SceneRigidbody::ResizePieces(bool whole) {
  auto& tweens = GetApp().Part<Tweens>();
  for (const Piece& piece : _pieces) {
    if (!piece.body) continue;
    tweens.Scale(piece.collider->GetTransform(), whole ? piece.scale : Vector3::Zero, ShrinkTime).Ease(Ease::InOutQuad);
  }
}

void SceneRigidbody::Hide() {
  for (const Piece& piece : _pieces) {
    if (piece.body) MakeSolid(piece, false);
  }
  ResizePieces(false);
  FrameTaskRunner::RunDelayed([this] { Leave(); }, ShrinkTime, this);
}

void SceneRigidbody::Leave() {
  if (_restorePositionTimer > 0) {
    FrameTaskRunner::RunDelayed([this] { GetObject().SetActive(true); }, _restorePositionTimer, this);
  }
  GetObject().SetActive(false);
}

void SceneRigidbody::OnEnable() {
  if (_hit) ResetPosition();
}

void SceneRigidbody::ResetPosition() {
  for (const Piece& piece : _pieces) {
    if (!piece.body) continue;
    Transform& place = piece.collider->GetTransform();
    place.SetLocalPosition(piece.position);
    place.SetLocalRotation(piece.rotation);
  }
  ResizePieces(true);
  FrameTaskRunner::RunDelayed([this] { Restore(); }, RestoreTime, this);
}

void SceneRigidbody::Restore() {
  _onRestore();
  _hit = false;
}
