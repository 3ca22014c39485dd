// Parent of what an arena shows in one kind of room only.
#pragma once

#include "engine/object/component.h"
#include "game/match/room_type.h"

class Description;

class SceneObjectRoomTypeActivation : public Component {
 public:
  static void Describe(Description& d);
  void UpdateSceneObjectActivation(RoomType current);

 private:
  RoomType _roomType = RoomType::None;
};
