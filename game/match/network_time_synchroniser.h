// Synchronises the moving parts of an arena between peers: in each frame it sends the phase of the network clock to,
// for instance, SetCurrentTime of a TransformAnimator.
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
  float _randomOffset = 0;  // seconds; the content sets the maximum, OnStart chooses a random value below it
  float _lastNetworkTime = -1;
};

const EnumMembers& MembersOf(NetworkTimeSynchroniser::ClampMode);
