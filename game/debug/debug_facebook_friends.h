// Lists the player's friends and the player's IDs in the social network and at the relay, while logged in.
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
