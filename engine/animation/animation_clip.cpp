#include "engine/animation/animation_clip.h"

#include <algorithm>

#include "engine/object/describe.h"

void ClipEvent::Describe(Description& d) { FIELDS(d, ClipEvent, time, operation, argument, number); }

void ClipAxes::Describe(Description& d) { FIELDS(d, ClipAxes, x, y, z); }

void ClipTrack::Describe(Description& d) { FIELDS(d, ClipTrack, path, position, rotation, scale, active); }

void AnimationClip::Describe(Description& d) {
  d.Field("length", &AnimationClip::_length).Field("loops", &AnimationClip::_loops);
  d.Field("frameRate", &AnimationClip::_frameRate);
  d.Field("tracks", &AnimationClip::_tracks).Field("events", &AnimationClip::_events);
}
REGISTER_TYPE(AnimationClip)

Vector3 ClipAxes::At(float time, const Vector3& otherwise) const {
  return {x.KeyCount() ? x.Evaluate(time) : otherwise.x, y.KeyCount() ? y.Evaluate(time) : otherwise.y,
          z.KeyCount() ? z.Evaluate(time) : otherwise.z};
}

void ClipTrack::Pose(SceneObject& object, float time) const {
  Transform& transform = object.GetTransform();
  if (!position.IsEmpty()) transform.SetLocalPosition(position.At(time, transform.LocalPosition()));
  if (!rotation.IsEmpty()) transform.SetLocalEulerAngles(rotation.At(time, Vector3::Zero));
  if (!scale.IsEmpty()) transform.SetLocalScale(scale.At(time, transform.LocalScale()));
  const auto& keys = active.Keys();
  auto isLater = [](float moment, const CurveKey& key) { return moment < key.time; };
  const auto next = std::upper_bound(keys.begin(), keys.end(), time, isLater);
  if (next != keys.begin()) object.SetActive(std::prev(next)->value != 0);
}

void AnimationClip::SetEvents(std::vector<ClipEvent> events) {
  _events = std::move(events);
  std::stable_sort(_events.begin(), _events.end(), [](auto& a, auto& b) { return a.time < b.time; });
}

void AnimationClip::OnLoaded() {
  SetEvents(std::move(_events));
  if (_length > 0) return;
  for (const ClipTrack& track : _tracks) {
    for (const ClipAxes* axes : {&track.position, &track.rotation, &track.scale}) {
      _length = std::max({_length, axes->x.LastTime(), axes->y.LastTime(), axes->z.LastTime()});
    }
    _length = std::max(_length, track.active.LastTime());
  }
}
