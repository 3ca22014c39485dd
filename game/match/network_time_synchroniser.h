// Gives what moves in an arena the same phase on every peer: in a room it tells in each frame where the network clock
// is in a cycle, for instance to a TransformAnimator's SetCurrentTime.
#pragma once

#include "engine/object/enum.h"
#include "engine/object/event.h"
#include "game/match/networked_scene_listener.h"

class Description;

class NetworkTimeSynchroniser : public AbstractNetworkedSceneListener {
 public:
  static void Describe(Description& d);

  enum class ClampMode { None, Repeat, PingPong, ClampForever };

  void OnJoinedRoom() override;
  void OnLeftRoom(bool) override {}
  void OnStart() override;
  void OnFrame() override;

 private:
  WiredEvent<float> _onTimeSynced;
  float _maxLength = 1;  // seconds
  ClampMode _clampMode = ClampMode::None;
  float _randomOffset = 0;  // seconds: in the content the most, from the start on this object's own
  float _lastNetworkTime = -1;
};

const EnumMembers& MembersOf(NetworkTimeSynchroniser::ClampMode);
