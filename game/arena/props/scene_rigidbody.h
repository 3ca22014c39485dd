// A thing that cars smash: its pieces fly apart, lie about for a while, shrink away, and come back whole. Each peer has
// its own state. The object has a trigger on the layer "Prop"; the pieces are children on the same layer, with a body
// each.
#pragma once

#include <vector>

#include "engine/math/quaternion.h"
#include "engine/math/vector.h"
#include "engine/object/component.h"
#include "engine/object/event.h"
#include "engine/time/tween.h"
#include "game/effects/audio_collider.h"
#include "game/effects/particle_map.h"

class Car;
class Description;
class RigidBody;

class SceneRigidbody : public Component, public SoundingProp {
 public:
  using CarScenePropEvent = WiredEvent<Car*, SceneRigidbody*>;
  static void Describe(Description& d);

  bool Hit() const { return _hit; }  // it is in pieces
  AudioTypes::AudioMaterial SoundMaterial() const override { return _audioMaterial; }
  void DestroyObject(const Vector3& position, float explosiveForce, float explosiveRadius);

  void OnCreate() override;
  void OnEnable() override;
  void OnTriggerBegin(Collider& other) override;
  void OnContactBegin(const Contact& contact) override;
  void OnContactEnd(Collider& other) override;

 private:
  struct Piece {
    Ref<Collider> collider;
    Ref<RigidBody> body;  // null: it stays where it is
    Vector3 position;     // at rest, as are the next two
    Quaternion rotation;
    Vector3 scale;
  };
  void MakeSolid(const Piece& piece, bool solid) const;
  void ResizePieces(bool whole);
  void HideLater();
  void Hide();
  void Leave();
  void ResetPosition();
  void Restore();
  void PlayBreak() const;
  bool IsHeldBy(const Collider& other) const;

  float _restorePositionTimer = 2;  // seconds until it comes back; 0: never
  float _lifeTime = 10;             // seconds for which the pieces lie about
  float _explosiveForce = 1;
  float _explosiveRadius = 1;
  ParticleMap _particle;
  AudioTypes::AudioMaterial _audioMaterial = AudioTypes::AudioMaterial::none;
  CarScenePropEvent _onCarHitProp;
  WiredEvent<> _onBreak;
  WiredEvent<> _onRestore;
  bool _resetLifeTimeOnCollision = false;  // it stays as long as the player pushes it

  std::vector<Piece> _pieces;
  bool _hit = false;
  Tween _hiding;
};
