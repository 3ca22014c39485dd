#include "game/match/scene_object_room_type_activation.h"

#include "engine/object/describe.h"

REGISTER_TYPE(SceneObjectRoomTypeActivation)

void SceneObjectRoomTypeActivation::Describe(Description& d) { FIELDS(d, SceneObjectRoomTypeActivation, _roomType); }

void SceneObjectRoomTypeActivation::UpdateSceneObjectActivation(RoomType current) {
  const std::vector<SceneObject*> children = GetObject().Children();
  for (SceneObject* child : children) child->SetActive(current == _roomType);
}
