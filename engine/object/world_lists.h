// The call lists of World. Private to this folder.
#pragma once

#include "engine/object/call_list.h"
#include "engine/object/world.h"

struct World::Lists {
  CallList starts, steps, frames, lateFrames;
  std::vector<SceneObject*> doomed;  // destroyed at the end of this frame

  // Destroyed, but one of their functions may still be running: freed at the end of the frame, or some frames later.
  std::vector<std::unique_ptr<SceneObject>> dead;
  std::vector<std::unique_ptr<Scene>> removedScenes;
};
