#include "engine/physics/encounters.h"

#include <algorithm>
#include <tuple>

#include "engine/object/describe.h"
#include "engine/object/scene_object.h"
#include "engine/physics/collider.h"
#include "engine/physics/rigid_body.h"

namespace {

// The object that stands for the collider's party.
SceneObject& ObjectOf(const PlacedCollider& collider) {
  return collider.body ? collider.body->owner.GetObject() : collider.collider.GetObject();
}

bool IsAmong(const std::vector<SceneObject*>& objects, const SceneObject& object) {
  return std::find(objects.begin(), objects.end(), &object) != objects.end();
}

// Both may have passed each other within the step.
bool HaveMet(const Piece& own, const Piece& other) {
  const Vector3 back = other.owner->Travel() - own.owner->Travel();
  if (!Stretched(own.bounds, back).Overlaps(other.bounds)) return false;
  return Overlap(own.Shape(), other.Shape()) ||
         (back != Vector3::Zero && Sweep(own.Shape(), Vector3::Zero, back, other.Shape(), 0).part < 1);
}

template <class F>
void CallComponents(SceneObject& object, Call kind, F call) {
  if (!object.Hears(kind)) return;
  const bool alsoOff = kind == Call::ContactEnd || kind == Call::TriggerEnd;
  const size_t count = object.Components().size();  // who is added meanwhile waits for the next event
  for (size_t i = 0; i < count && !object.IsDoomed(); ++i) {
    Component& component = *object.Components()[i];
    const bool isOn = alsoOff ? component.IsCreated() : component.IsActiveAndEnabled();
    if (isOn && component.Type().Overrides(kind)) component.Guard([&] { call(component); });
  }
}

}  // namespace

Encounters::Side::Side(const PlacedCollider& touching)
    : collider(touching.collider), number(touching.number), stands(!touching.isPart), party(ObjectOf(touching)) {}

void Encounters::Side::See(const PlacedCollider& touching) {
  if (std::exchange(number, touching.number) != touching.number) collider = touching.collider;
  stands = !touching.isPart;
  // A trigger can be taken from one body to another, and the former one may be gone.
  if (SceneObject& object = ObjectOf(touching); party != object) party = object;
}

bool Encounters::Acquaintance::HasHeardAll() const {
  if (!pair.IsTrigger()) return sides[0].wasTold && sides[1].wasTold;
  const auto& [trigger, other] = sides;
  return trigger.wasTold && !trigger.collider->GetObject().Hears(Call::TriggerStay) &&
         !trigger.party->Hears(Call::TriggerStay);
}

// ---- Collecting

void Encounters::Collect(const Simulation& simulation) {
  ++_steps;
  _sightings.clear();
  CollectContacts(simulation);
  CollectTriggers();
  std::stable_sort(_sightings.begin(), _sightings.end(), [](auto& a, auto& b) { return a.pair < b.pair; });
  FindNews();
}

void Encounters::CollectContacts(const Simulation& simulation) {
  Acquaintance* known = nullptr;
  for (const Simulation::Meeting& meeting : simulation.Meetings()) {
    PlacedCollider *first = meeting.first->owner, *second = meeting.second->owner;
    const bool isReversed = first->Party() > second->Party();  // either may have found the other
    if (isReversed) std::swap(first, second);
    const Pair pair{false, first->Party(), second->Party()};
    if (!known || known->pair != pair) known = FindKnown(pair);  // a car touches one thing with all its wheels
    if (IsOldNews(known, *first, *second)) continue;
    _sightings.push_back({pair, first, second, first->number, second->number, meeting.hasTouched,
                          &simulation.TouchOf(meeting), meeting.relativeVelocity * (isReversed ? -1.0f : 1.0f)});
  }
}

void Encounters::CollectTriggers() {
  for (PlacedCollider* trigger : _placement.Triggers()) {
    const LayerMask layers = trigger->touched;
    const Standing standing = _placement.HasAnythingStanding(layers) ? FindNewAmongStanding(*trigger) : Standing::None;
    for (const Piece& own : trigger->pieces) {
      const Box box = Stretched(own.bounds, -trigger->Travel());
      auto see = [&](const Piece& other) { SeeTrigger(own, other); };
      if (standing == Standing::All) _placement.ForEachFixed(box, layers, see);
      _placement.ForEachMoving(box, layers, see);
      if (standing != Standing::None) _placement.ForEachTrigger(box, layers, see);
    }
  }
}

// Most triggers are crates and the like, which lean against each other for a whole match: nothing changes.
Encounters::Standing Encounters::FindNewAmongStanding(const PlacedCollider& trigger) {
  if (!_placement.IsCalmAround(trigger)) return Standing::All;
  Standing standing = Standing::None;
  const Pair first{true, trigger.number, 0}, beyond{true, trigger.number + 1, 0};
  for (auto known = PlaceOf(first); known != _known.end() && known->pair < beyond; ++known) {
    if (!known->sides[1].stands) {
      standing = Standing::Triggers;  // of a body: may touch it still when the solid part is gone
      continue;
    }
    if (!known->HasHeardAll()) return Standing::All;
    known->seenIn = _steps;
  }
  return standing;
}

void Encounters::SeeTrigger(const Piece& own, const Piece& other) {
  PlacedCollider &trigger = *own.owner, &seen = *other.owner;
  if (trigger.Party() == seen.Party() || !trigger.Meets(other)) return;
  const Pair pair{true, trigger.number, seen.Party()};
  if (!_sightings.empty() && _sightings.back().pair == pair) return;  // one part of a body is enough
  Acquaintance* known = FindKnown(pair);
  if (known && known->seenIn == _steps && known->HasHeardAll()) return;
  const bool haveStood = _placement.HasStoodStill(trigger) && _placement.HasStoodStill(seen);
  const bool isAsBefore = haveStood && (!known || known->sides[1].number == seen.number);
  if (isAsBefore ? !known : !HaveMet(own, other)) return;
  if (!IsOldNews(known, trigger, seen)) _sightings.push_back({pair, &trigger, &seen, trigger.number, seen.number});
}

std::vector<Encounters::Acquaintance>::iterator Encounters::PlaceOf(const Pair& pair) {
  return std::lower_bound(_known.begin(), _known.end(), pair,
                          [](const Acquaintance& one, const Pair& pair) { return one.pair < pair; });
}

Encounters::Acquaintance* Encounters::FindKnown(const Pair& pair) {
  const auto place = PlaceOf(pair);
  return place != _known.end() && place->pair == pair ? &*place : nullptr;
}

bool Encounters::IsOldNews(Acquaintance* known, const PlacedCollider& first, const PlacedCollider& second) {
  if (!known) return false;
  if (std::exchange(known->seenIn, _steps) != _steps) {
    known->sides[0].See(first);
    known->sides[1].See(second);
  }
  return known->HasHeardAll();
}

void Encounters::FindNews() {
  _news.clear();
  FindEnds();
  for (size_t begin = 0, end; begin < _sightings.size(); begin = end) {
    const Sighting& sighting = _sightings[begin];
    bool hasTouched = false;
    for (end = begin; end < _sightings.size() && _sightings[end].pair == sighting.pair; ++end) {
      hasTouched |= _sightings[end].hasTouched;
    }
    auto known = PlaceOf(sighting.pair);
    if (known == _known.end() || known->pair != sighting.pair) {
      if (!hasTouched) continue;
      known = _known.insert(known, {sighting.pair, _steps, {Side(*sighting.first), Side(*sighting.second)}});
    }
    FindNewsOf(*known, begin, end, hasTouched);
  }
  std::stable_sort(_news.begin(), _news.end(), [](const News& a, const News& b) {
    return std::tuple(a.kind, a.receiver, a.other) < std::tuple(b.kind, b.receiver, b.other);
  });
}

void Encounters::FindNewsOf(const Acquaintance& known, size_t begin, size_t end, bool hasTouched) {
  const int ids[] = {known.sides[0].party->InstanceId(), known.sides[1].party->InstanceId()};
  for (int side = 0; side < (known.pair.IsTrigger() ? 1 : 2); ++side) {
    if (known.sides[side].wasTold) {
      if (known.pair.IsTrigger()) _news.push_back({Kind::Stay, ids[side], ids[1 - side], side, begin, end});
    } else if (hasTouched) {
      _news.push_back({Kind::Begin, ids[side], ids[1 - side], side, begin, end});
    }
  }
}

void Encounters::FindEnds() {
  _ended.clear();
  std::erase_if(_known, [this](const Acquaintance& known) {
    if (known.seenIn == _steps) return false;
    for (int side = 0; side < 2; ++side) {
      const Side &own = known.sides[side], &other = known.sides[1 - side];
      if (!own.wasTold || !own.party || !own.collider || !other.party || !other.collider) continue;
      _news.push_back({Kind::End, own.party->InstanceId(), other.party->InstanceId(), side, _ended.size(), 0});
      _ended.push_back(known);
    }
    return true;
  });
}

// ---- Telling

void Encounters::Tell() {
  for (const News& news : _news) {
    if (news.kind == Kind::End) {
      TellEnd(news);
      continue;
    }
    // Whom nobody told, because somebody was switched off meanwhile, hears it in the next step if they still touch.
    const Pair pair = _sightings[news.begin].pair;
    if (!(pair.IsTrigger() ? TellTrigger(news) : TellContact(news)) || news.kind == Kind::Stay) continue;
    FindKnown(pair)->sides[news.side].wasTold = true;
  }
  _news.clear();
}

void Encounters::TellEnd(const News& news) {
  const Acquaintance& ended = _ended[news.begin];
  const Side &own = ended.sides[news.side], &other = ended.sides[1 - news.side];
  if (other.collider->GetObject().IsDoomed()) return;
  SceneObject &object = own.collider->GetObject(), &party = *own.party;
  const Call kind = ended.pair.IsTrigger() ? Call::TriggerEnd : Call::ContactEnd;
  auto call = [&](Component& component) {
    ended.pair.IsTrigger() ? component.OnTriggerEnd(*other.collider) : component.OnContactEnd(*other.collider);
  };
  CallComponents(object, kind, call);
  if (&party != &object) CallComponents(party, kind, call);
}

bool Encounters::TellTrigger(const News& news) {
  const bool begins = news.kind == Kind::Begin;
  const Call kind = begins ? Call::TriggerBegin : Call::TriggerStay;
  for (size_t i = news.begin; i < news.end; ++i) {
    const Sighting& sighting = _sightings[i];
    if (!sighting.IsOn()) continue;
    Collider& other = sighting.second->collider;
    SceneObject &own = sighting.first->collider.GetObject(), &party = ObjectOf(*sighting.first);
    auto call = [&](Component& component) {
      begins ? component.OnTriggerBegin(other) : component.OnTriggerStay(other);
    };
    CallComponents(own, kind, call);
    if (&party != &own && sighting.IsOn()) CallComponents(party, kind, call);
    return true;
  }
  return false;
}

bool Encounters::TellContact(const News& news) {
  _points.clear();
  _receivers.clear();
  const Sighting* first = nullptr;
  for (size_t i = news.begin; i < news.end; ++i) {
    const Sighting& sighting = _sightings[i];
    if (!sighting.hasTouched || !sighting.IsOn()) continue;
    if (!first) first = &sighting;
    Collider &own = news.OwnOf(sighting).collider, &other = news.OtherOf(sighting).collider;
    for (int p = 0; p < sighting.touch->count; ++p) {
      _points.push_back({sighting.touch->points[p].position, &own, &other});
    }
    if (!IsAmong(_receivers, own.GetObject())) _receivers.push_back(&own.GetObject());
  }
  if (!first) return false;
  SceneObject& party = ObjectOf(news.OwnOf(*first));
  if (!IsAmong(_receivers, party)) _receivers.push_back(&party);

  const PlacedCollider& other = news.OtherOf(*first);
  const Contact contact{other.collider, other.body ? other.body->component : nullptr, _points,
                        first->relativeVelocity * (news.side ? -1.0f : 1.0f)};
  auto call = [&](Component& component) { component.OnContactBegin(contact); };
  for (SceneObject* receiver : _receivers) {
    if (first->IsOn()) CallComponents(*receiver, Call::ContactBegin, call);
  }
  return true;
}
