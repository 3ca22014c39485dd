/*
 * Finds the persistent scene by name among the app's scenes; one that is listed but not loaded
 * does not count.
 */
#include "game/core/persistent_scene.h"

#include "engine/object/app.h"
#include "engine/object/world.h"
#include "game/core/string_extensions.h"

bool IsPersistentScene(std::string_view name) { return FastCompare(name, "main") || FastCompare(name, "tutorial"); }

Scene* FindPersistentScene() {
  for (auto& scene : App::Current().Objects().Scenes()) {
    if (scene->isLoaded && IsPersistentScene(scene->name)) return scene.get();
  }
  return nullptr;
}
