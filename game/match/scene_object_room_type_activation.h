// Parent of the objects that an arena shows in only one kind of room.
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
