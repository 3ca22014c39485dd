// Knows where the colliders and bodies of one App are. Owned by Physics; seen by the files of this folder alone.
#pragma once

#include <utility>
#include <vector>

#include "engine/physics/moving_bodies.h"
#include "engine/physics/placed_collider.h"
#include "engine/physics/surroundings.h"

class SceneObject;

class Placement {
 public:
  explicit Placement(const Layers& layers) : _layers(layers) {}

  void Add(PlacedCollider& collider);
  void Remove(PlacedCollider& collider);
  void Add(BodyMotion& body);
  void Remove(BodyMotion& body);
  void NoteMoved(PlacedCollider& collider);
  void NoteMoved(BodyMotion& body) {
    if (!std::exchange(body.isNoted, true)) _moved.push_back(&body);
  }
  // While transforms are written only to show something, nothing moves.
  bool OnlyShows() const { return _onlyShows; }
  void SetOnlyShows(bool onlyShows) { _onlyShows = onlyShows; }
  void EndStep() {
    _lastInStep = _lastNumber;
    _stirred[++_steps % Calm] = {};
  }
  // For so long that even its way there is over. The solids of a body are taken to move.
  bool HasStoodStill(const PlacedCollider& collider) const {
    return !collider.isPart && collider.placedIn <= _steps - Calm;
  }
  // And so has all that stands on the layers that it touches.
  bool IsCalmAround(const PlacedCollider& trigger) const {
    return HasStoodStill(trigger) && !trigger.touched.Meets(_stirred[0] | _stirred[1] | _stirred[2] | _stirred[3]);
  }
  bool HasAnythingStanding(LayerMask layers) const { return layers.Meets(_fixedLayers | _triggerLayers); }

  // Puts everything where its transform is. Needed before anything below is asked.
  void Refresh() {
    if (!_moved.empty() || !_stale.empty()) PutInPlace();
  }
  bool HasBodiesOn(LayerMask layers) const { return _moving.HasAny(layers); }
  // Lets a body also be found where it is going.
  void Expect(BodyMotion& body, const Vector3& motion);

  void LetSleep(BodyMotion& body);
  // With all that lies on it or against it.
  void Wake(BodyMotion& body);
  void WakeNear(const Box& box, LayerMask layers);

  const std::vector<BodyMotion*>& Bodies() const { return _bodies; }  // in the order of their numbers
  const std::vector<PlacedCollider*>& Triggers() const { return _triggers; }

  // Call for each piece on one of the layers that may be near the box or the ray. Those of one body may be left out.
  template <class F>
  void ForEachSolid(const Box& box, LayerMask layers, F call, const BodyMotion* except = nullptr) const {
    ForEachFixed(box, layers, call);
    ForEachMoving(box, layers, call, except);
  }
  template <class F>
  void ForEachFixed(const Box& box, LayerMask layers, F call) const {
    if (!layers.Meets(_fixedLayers)) return;
    if (_around.Know(box)) {
      _around.ForEach(box, OnlyOn(layers, call));
    } else {
      _fixed.ForEach<const Piece>(box, OnlyOn(layers, call));
    }
  }
  template <class F>
  void ForEachMoving(const Box& box, LayerMask layers, F call, const BodyMotion* except = nullptr) const {
    _moving.ForEach(box, layers, PartsOn(layers, call, except));
  }
  template <class F>
  void ForEachTrigger(const Box& box, LayerMask layers, F call) const {
    if (layers.Meets(_triggerLayers)) _triggerPieces.ForEach<const Piece>(box, OnlyOn(layers, call));
  }
  // The same for a ray, as a list that is good until the next ray.
  const std::vector<const Piece*>& FindOnRay(const Vector3& origin, const Vector3& direction, float length,
                                             LayerMask layers, bool alsoTriggers);

 private:
  template <class F>
  static auto OnlyOn(LayerMask layers, F& call) {
    return [layers, &call](const Piece* piece) {
      if (layers.Meets(piece->layer)) call(*piece);
    };
  }
  template <class F>
  static auto PartsOn(LayerMask layers, F& call, const BodyMotion* except = nullptr) {
    return [layers, &call, except](const BodyMotion& body) {
      if (&body == except) return;
      for (const PlacedCollider* part : body.parts) {
        if (!layers.Meets(part->layer)) continue;
        for (const Piece& piece : part->pieces) call(piece);
      }
    };
  }

  void PutInPlace();
  void Replace(PlacedCollider& collider);
  void MarkStale(PlacedCollider& collider);
  void GiveMotion(PlacedCollider& collider, const BodyPose& before);
  void TakeMotion(PlacedCollider& collider);
  void WakeAround(const PlacedCollider& collider);
  void NoteChanged(const PlacedCollider& collider);  // of what stands
  void Enter(BodyMotion& body);
  void Leave(BodyMotion& body);
  void Attach(PlacedCollider& collider);
  void Detach(PlacedCollider& collider);
  void FindNewBodies(const SceneObject& object);
  void NoteBounds(BodyMotion& body);
  void FindBounds(BodyMotion& body);

  const Layers& _layers;
  std::vector<BodyMotion*> _bodies;
  std::vector<BodyMotion*> _moved;  // or of other bounds than before
  std::vector<PlacedCollider*> _triggers;
  std::vector<PlacedCollider*> _stale;
  std::vector<const Piece*> _onRay;
  BoundsTree _fixed, _triggerPieces;                          // pieces: of solids without a body, of triggers
  Surroundings _around{_fixed, 2.75f}, _below{_fixed, 0.5f};  // wide enough for a car; for short rays to the ground
  MovingBodies _moving;
  LayerMask _fixedLayers, _triggerLayers;  // all that ever were in them
  static constexpr int Calm = 4;  // steps: a way there may take three, and whom it met is seen to be left in the next
  LayerMask _stirred[Calm];       // on which something that stands has come, gone or moved, in each of the last steps
  int _sleepers = 0;
  int _steps = 0;
  int _lastNumber = 0;
  int _lastInStep = 0;  // whoever has a higher number was not there in the last step
  bool _onlyShows = false;
};
