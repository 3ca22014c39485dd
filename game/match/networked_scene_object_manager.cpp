#include "game/match/networked_scene_object_manager.h"

void AbstractNetworkedSceneObjectManager::UpdateState(int index, bool state, bool pushState) {
  _flags.Set(index, state);
  if (pushState) PushNewState();
}

void AbstractNetworkedSceneObjectManager::OnJoinedRoom(const Table& properties) {
  _flags.Forget();
  ApplyStateChange(properties);
}

void AbstractNetworkedSceneObjectManager::ApplyStateChange(const Table& changed) {
  if (!_flags.Follow(changed)) return;
  if (_flags.HasChanges()) PushNewState();
  Show();
  _synchronise = false;
}
