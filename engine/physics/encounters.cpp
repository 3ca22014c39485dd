#include "engine/physics/encounters.h"

#include <algorithm>

#include "engine/object/describe.h"
#include "engine/object/scene_object.h"
#include "engine/physics/collider.h"
#include "engine/physics/rigid_body.h"

namespace {

// The object that stands for the collider's party.
SceneObject& ObjectOf(const PlacedCollider& collider) {
  return collider.body ? collider.body->component.GetObject() : collider.collider.GetObject();
}

bool IsAmong(const std::vector<SceneObject*>& objects, const SceneObject& object) {
  return std::find(objects.begin(), objects.end(), &object) != objects.end();
}

template <class F>
void CallComponents(SceneObject& object, Call kind, F call) {
  const size_t count = object.Components().size();  // who is added meanwhile waits for the next event
  for (size_t i = 0; i < count && !object.IsDoomed(); ++i) {
    Component& component = *object.Components()[i];
    if (component.IsActiveAndEnabled() && component.Type().Overrides(kind)) component.Guard([&] { call(component); });
  }
}

}  // namespace

// ---- Collecting

void Encounters::Collect(const Simulation& simulation) {
  _sightings.clear();
  CollectContacts(simulation);
  CollectTriggers();
  std::stable_sort(_sightings.begin(), _sightings.end(), [](auto& a, auto& b) { return a.pair < b.pair; });
  FindNews();
}

void Encounters::CollectContacts(const Simulation& simulation) {
  for (const Simulation::Meeting& meeting : simulation.Meetings()) {
    PlacedCollider &first = *meeting.first->owner, &second = *meeting.second->owner;
    const Pair pair{false, first.Party(), second.Party()};
    _sightings.push_back({pair, &first, &second, first.number, second.number, meeting.hasTouched,
                          &simulation.TouchOf(meeting), meeting.relativeVelocity});
  }
}

void Encounters::CollectTriggers() {
  for (PlacedCollider* trigger : _placement.Triggers()) {
    for (const Piece& own : trigger->pieces) {
      const Box box = Stretched(own.bounds, -trigger->Travel());
      auto see = [&](const Piece& other) { SeeTrigger(own, other); };
      _placement.ForEachSolid(box, trigger->touched, see);
      _placement.ForEachTrigger(box, trigger->touched, see);
    }
  }
}

void Encounters::SeeTrigger(const Piece& own, const Piece& other) {
  PlacedCollider &trigger = *own.owner, &seen = *other.owner;
  if (trigger.Party() == seen.Party()) return;
  // Both may have passed each other within the step.
  const Vector3 back = seen.Travel() - trigger.Travel();
  if (!Stretched(own.bounds, back).Overlaps(other.bounds)) return;
  const bool touchesNow = FindGap(own.shape, other.shape).width <= 0;
  if (!touchesNow && Sweep(own.shape, Vector3::Zero, back, other.shape, 0).part >= 1) return;
  _sightings.push_back({{true, trigger.number, seen.Party()}, &trigger, &seen, trigger.number, seen.number});
}

void Encounters::FindNews() {
  _news.clear();
  _present.clear();
  for (size_t begin = 0, end; begin < _sightings.size(); begin = end) {
    const Pair pair = _sightings[begin].pair;
    bool hasTouched = false;
    for (end = begin; end < _sightings.size() && _sightings[end].pair == pair; ++end) {
      hasTouched |= _sightings[end].hasTouched;
    }
    const bool isKnown = std::binary_search(_known.begin(), _known.end(), pair);
    if (isKnown || hasTouched) _present.push_back(pair);
    if (isKnown || !hasTouched) continue;
    const int first = ObjectOf(*_sightings[begin].first).InstanceId();
    const int second = ObjectOf(*_sightings[begin].second).InstanceId();
    _news.push_back({first, second, false, begin, end});
    if (!pair.isTrigger) _news.push_back({second, first, true, begin, end});
  }
  _known.swap(_present);
  std::stable_sort(_news.begin(), _news.end(), [](const News& a, const News& b) {
    return std::pair(a.receiver, a.other) < std::pair(b.receiver, b.other);
  });
}

// ---- Telling

void Encounters::Tell() {
  for (const News& news : _news) {
    const Pair pair = _sightings[news.begin].pair;
    if (pair.isTrigger ? TellTrigger(news) : TellContact(news)) continue;
    // Somebody was switched off meanwhile. The pair begins again should they still touch in the next step.
    const auto known = std::lower_bound(_known.begin(), _known.end(), pair);
    if (known != _known.end() && *known == pair) _known.erase(known);
  }
  _news.clear();
}

bool Encounters::TellTrigger(const News& news) {
  for (size_t i = news.begin; i < news.end; ++i) {
    const Sighting& sighting = _sightings[i];
    if (!sighting.IsOn()) continue;
    Collider& other = sighting.second->collider;
    SceneObject &own = sighting.first->collider.GetObject(), &party = ObjectOf(*sighting.first);
    auto call = [&](Component& component) { component.OnTriggerBegin(other); };
    CallComponents(own, Call::TriggerBegin, call);
    if (&party != &own && sighting.IsOn()) CallComponents(party, Call::TriggerBegin, call);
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
  const Contact contact{other.collider, other.body ? &other.body->component : nullptr, _points,
                        first->relativeVelocity * (news.isSecond ? -1.0f : 1.0f)};
  auto call = [&](Component& component) { component.OnContactBegin(contact); };
  for (SceneObject* receiver : _receivers) {
    if (first->IsOn()) CallComponents(*receiver, Call::ContactBegin, call);
  }
  return true;
}
