// Frame tasks: routines that run on pooled objects outside all scenes, so that they go on while levels change. Each has
// an id and a group by which it can be stopped; its owner stops it when it no longer wants it.
#pragma once

#include <functional>

#include "engine/object/component.h"
#include "engine/object/event.h"
#include "engine/time/routine.h"

class GenericPool;

class FrameTaskRunner : public Component {
 public:
  static constexpr int NoGroup = -1;

  // The first step has run, and the task may even have ended, when these return. onWillStop is called when the task
  // ends by itself, by an exception too, or by DestroyRunner with callFinish, as long as the context is alive.
  static int RunOnce(Routine routine, Ref<Referable> context, int group = NoGroup, Callback<> onWillStop = {});
  // The same, with a handle that another routine can wait on.
  static RoutineHandle RunOnceYield(Routine routine, Ref<Referable> context, int group = NoGroup,
                                    Callback<> onWillStop = {});
  // Calls func after that many seconds of real time, if the context is alive then.
  static int RunDelayed(std::function<void()> func, float delay, Ref<Referable> context, int group = NoGroup);

  // An id that is no longer registered is ignored. -1 is none.
  static void DestroyRunner(int id, bool callFinish);
  static void End(int& id, bool callFinish = true);  // the same, and its holder forgets it
  static void ClearGroup(int group);                 // calls no stop actions
  static bool IsGroupRunning(int group);
  static void CleanUp();  // stops all and forgets them; ids begin at 0 again

  static GenericPool& HostPool();
};
