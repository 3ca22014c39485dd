// Who the player's friends are, and as whom he is known to the network and to the relay. Seen while he is logged in.
#pragma once

#include "engine/object/component.h"
#include "engine/object/scene_object.h"

class Description;
class Label;

class DebugFacebookFriends : public Component {
 public:
  static void Describe(Description& d);
  void OnFrame() override;

 private:
  Ref<SceneObject> _box;
  Ref<Label> _friends, _relayFriends, _identities;
};
