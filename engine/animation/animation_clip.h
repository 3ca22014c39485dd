// Animation clip: moves an object and those below it by keyframes. Played by ClipPlayers. An asset of the content:
//
//   {"type": "AnimationClip", "length": 2,
//    "tracks": [{"path": "deck/left", "rotation": {"z": [[0, 0], [1.5, 80]]}, "active": [[0, 1], [1.8, 0]]}],
//    "events": [{"time": 1.5, "operation": "RunEvent", "argument": "open"}]}
#pragma once

#include <algorithm>
#include <string>
#include <vector>

#include "engine/math/curve.h"
#include "engine/object/asset.h"

class Description;
class SceneObject;

// Calls an operation by name, with one text or number, on the components of the player's object.
struct ClipEvent {
  float time = 0;
  std::string operation;
  std::string argument;
  int number = -1;  // if not negative, passed in place of the text

  static void Describe(Description& d);
};

// One curve for each axis; an axis without a curve stays as it is.
struct ClipAxes {
  Curve x, y, z;

  bool IsEmpty() const { return x.KeyCount() + y.KeyCount() + z.KeyCount() == 0; }
  Vector3 At(float time, const Vector3& otherwise) const;
  static void Describe(Description& d);
};

// The animation of one object, relative to its parent.
struct ClipTrack {
  std::string path;  // names from the player's object down; empty: that object itself
  ClipAxes position;
  ClipAxes rotation;  // Euler degrees; here an axis without a curve is 0
  ClipAxes scale;
  Curve active;  // the object is active from a key of 1 to the next key of 0

  void Pose(SceneObject& object, float time) const;
  static void Describe(Description& d);
};

class AnimationClip : public Asset {
 public:
  float Length() const { return _length; }        // seconds; by default, up to the last key
  bool Loops() const { return _loops; }           // it begins again at its end
  float FrameRate() const { return _frameRate; }  // of the recording; events may be placed by frame
  const std::vector<ClipTrack>& Tracks() const { return _tracks; }

  const std::vector<ClipEvent>& Events() const { return _events; }  // by time
  void SetEvents(std::vector<ClipEvent> events);                    // for all players of this clip
  float TimeOf(const ClipEvent& event) const { return std::clamp(event.time, 0.0f, _length); }

  void OnLoaded() override;
  static void Describe(Description& d);

 private:
  float _length = 0;
  bool _loops = false;
  float _frameRate = 30;
  std::vector<ClipTrack> _tracks;
  std::vector<ClipEvent> _events;
};
