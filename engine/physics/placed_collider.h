// A collider as the simulation sees it: convex pieces in the world. Owned by its Collider; seen by the files of this
// folder alone.
#pragma once

#include <vector>

#include "engine/content/layers.h"
#include "engine/math/turned_axes.h"
#include "engine/physics/body_motion.h"
#include "engine/physics/bounds_tree.h"
#include "engine/physics/convex_shape.h"

class Collider;
class Placement;
struct PlacedCollider;

struct Piece {
  // Where it is now: most are moved far more often than anybody comes near.
  const ConvexShape& Shape() const {
    if (!_isPlaced) PlaceShape();
    return _shape;
  }

  Box bounds;       // may be a little larger than the shape
  LayerMask layer;  // its only one
  int number = 0;   // never used twice
  PlacedCollider* owner = nullptr;
  BoundsTree::Leaf leaf = nullptr;  // none for the solid pieces of a body, which are found by it

 private:
  friend struct PlacedCollider;
  void PlaceShape() const;
  mutable ConvexShape _shape;
  mutable bool _isPlaced = false;
};

struct PlacedCollider {
  explicit PlacedCollider(Collider& collider) : collider(collider) {}

  bool HasRightPieces() const;  // for the object's present scale and layer
  void MakePieces();
  void FindPlace();  // reads the transform
  const BodyPose& Where() const { return _place; }
  // Brings the pieces to where the body is, which has turned the axes so; or without one to where the transform is.
  void Place(const TurnedAxes& ofBody);
  void Place();
  void Place(const Piece& piece, ConvexShape& shape) const;
  bool IsSomewhere() const;  // its transform holds numbers with which anything can be computed
  void ForgetShapes() { _hasShapes = false; }

  void Ignore(const PlacedCollider& other, bool ignores);
  bool Meets(const Piece& other) const;

  // Whom a touch concerns: the body, or what stands for itself.
  int Party() const { return body && body->component ? body->number : number; }
  Vector3 Travel() const { return body ? body->travel : Vector3::Zero; }  // in the last step

  Collider& collider;
  Placement* home = nullptr;  // none while it is switched off
  int number = 0;             // a new one whenever it is switched on
  std::vector<Piece> pieces;
  BodyMotion* body = nullptr;
  std::unique_ptr<BodyMotion> ownMotion;  // is the body of one that has none and moves all the same
  LayerMask layer, touched;               // its own one, and those that it meets
  bool isPart = false;                    // solid, and so listed by its body
  bool isStale = false;                   // its place may have changed
  int placedIn = 0;                       // the step in which it last was, by the count of Placement
  size_t lineage = 0;                     // stands for the object and all its parents, which settle the body

 private:
  BodyPose _place;    // of a part: on its body; else in the world
  BodyPose _inWorld;  // of the pieces
  struct Extent {
    Box box;
    bool isRound;  // turning changes nothing
  };
  std::vector<ConvexShape> _shapes;  // in the object's space, at this scale
  std::vector<Extent> _extents;      // theirs
  Vector3 _scale;
  bool _hasShapes = false;
  std::vector<int> _ignored;  // ids of colliders
};
