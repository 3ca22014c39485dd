// What stands still around each place, looked for once and remembered until something changes there. Cars ask for it
// several times in each step.
#pragma once

#include <vector>

#include "engine/physics/bounds_tree.h"
#include "engine/physics/box_list.h"

struct Piece;

class Surroundings {
 public:
  // Answers for boxes that reach so far from their middle.
  Surroundings(const BoundsTree& pieces, float reach) : _pieces(pieces), _reach(reach) {}
  bool Know(const Box& box) const;
  template <class F>
  void ForEach(const Box& box, F call) const {
    Around(box.centre).ForEach(box, [&call](const Piece& piece) { call(&piece); });
  }
  void Forget(const Box& changed);

 private:
  struct Spot {
    int x, z;
    bool isKnown = false;
    BoxList<const Piece> pieces;
  };

  const BoxList<const Piece>& Around(const Vector3& place) const;
  Spot& At(int x, int z) const;

  const BoundsTree& _pieces;
  float _reach;
  mutable std::vector<Spot> _spots;  // a place shares its spot with others far away
};
