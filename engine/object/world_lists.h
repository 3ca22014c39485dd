// What World keeps for the calls that it makes; seen by its own files alone.
#pragma once

#include "engine/object/call_list.h"
#include "engine/object/world.h"

struct World::Lists {
  CallList starts, steps, frames, lateFrames;
  std::vector<SceneObject*> doomed;  // destroyed at the end of this frame

  // Gone, but perhaps still on the stack below the present call: freed at the end of the frame or some frames later.
  std::vector<std::unique_ptr<SceneObject>> dead;
  std::vector<std::unique_ptr<Scene>> removedScenes;
};
