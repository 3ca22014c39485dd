// The scene that stays loaded while levels change: "main", or "tutorial" in a first run. It holds the game manager.
#pragma once

#include <string_view>

class Scene;

bool IsPersistentScene(std::string_view name);
Scene* FindPersistentScene();  // null before it is loaded
