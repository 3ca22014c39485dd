// Notices who begins and who ceases to touch whom, and tells the components concerned. Owned by Physics; seen by the
// files of this folder alone.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/object/ref.h"
#include "engine/physics/contact.h"
#include "engine/physics/simulation.h"

class SceneObject;

class Encounters {
 public:
  explicit Encounters(Placement& placement) : _placement(placement) {}

  void Collect(const Simulation& simulation);  // after the simulation
  void Tell();

 private:
  // Two parties: bodies, or colliders that stand for themselves. A trigger is always one of its own.
  class Pair {
   public:
    Pair(bool isTrigger, int first, int second)
        : _key(uint64_t{isTrigger} << 63 | static_cast<uint64_t>(first) << 32 | static_cast<uint32_t>(second)) {}
    bool IsTrigger() const { return _key >> 63; }
    auto operator<=>(const Pair&) const = default;

   private:
    uint64_t _key;  // one number is compared with one look
  };
  // Two colliders of a pair.
  struct Sighting {
    Pair pair;
    PlacedCollider *first, *second;
    int firstNumber, secondNumber;
    bool hasTouched = true;  // else they are only near: enough for a pair to go on, not to begin
    const ShapeTouch* touch = nullptr;
    Vector3 relativeVelocity;  // the second's less the first's
    bool IsOn() const { return first->number == firstNumber && second->number == secondNumber; }
  };
  struct Side {
    explicit Side(const PlacedCollider& collider);
    void See(const PlacedCollider& touching);
    Ref<Collider> collider;  // the first one that touches
    int number;              // of that collider,
    bool stands;             // and whether it is no part of a body
    Ref<SceneObject> party;  // the object that stands for it
    bool wasTold = false;    // that it began, and so has to hear of the end
  };
  struct Acquaintance {
    bool HasHeardAll() const;  // nobody has to be told that they touch
    Pair pair;
    int seenIn;  // the last step in which they touched
    Side sides[2];
  };
  enum class Kind { End, Begin, Stay };
  enum class Standing { None, Triggers, All };  // at which of it a trigger has to look again
  // What one side of a pair hears.
  struct News {
    Kind kind;
    int receiver, other;  // ids of their objects, which settle the order
    int side;
    size_t begin, end;  // of the pair's sightings; of an end, its place among the ended
    const PlacedCollider& OwnOf(const Sighting& sighting) const { return side ? *sighting.second : *sighting.first; }
    const PlacedCollider& OtherOf(const Sighting& sighting) const { return side ? *sighting.first : *sighting.second; }
  };

  void CollectContacts(const Simulation& simulation);
  void CollectTriggers();
  Standing FindNewAmongStanding(const PlacedCollider& trigger);
  void SeeTrigger(const Piece& own, const Piece& other);
  std::vector<Acquaintance>::iterator PlaceOf(const Pair& pair);  // or that of the next one
  Acquaintance* FindKnown(const Pair& pair);
  // Most pairs have touched for long, and need no sighting.
  bool IsOldNews(Acquaintance* known, const PlacedCollider& first, const PlacedCollider& second);
  void FindNews();
  void FindNewsOf(const Acquaintance& pair, size_t begin, size_t end, bool hasTouched);
  void FindEnds();
  void TellEnd(const News& news);
  // False when a collider was switched off meanwhile, so that there is nothing to tell.
  bool TellContact(const News& news);
  bool TellTrigger(const News& news);

  Placement& _placement;
  std::vector<Sighting> _sightings;
  std::vector<Acquaintance> _known;  // who touch each other; sorted
  std::vector<Acquaintance> _ended;
  int _steps = 0;
  std::vector<News> _news;
  std::vector<ContactPoint> _points;
  std::vector<SceneObject*> _receivers;
};
