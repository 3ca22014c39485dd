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

  // Runs the first step before it returns, so the task may have ended by then. Calls onWillStop when the task ends by
  // itself, by an exception, or by DestroyRunner with callFinish, as long as the context is alive.
  static int RunOnce(Routine routine, Ref<Referable> context, int group = NoGroup, Callback<> onWillStop = {});
  // The same, with a handle that another routine can wait on.
  static RoutineHandle RunOnceYield(Routine routine, Ref<Referable> context, int group = NoGroup,
                                    Callback<> onWillStop = {});
  // Calls func after that many seconds of real time, if the context is alive then.
  static int RunDelayed(std::function<void()> func, float delay, Ref<Referable> context, int group = NoGroup);

  // Ignores ids that are not registered. -1 means no task.
  static void DestroyRunner(int id, bool callFinish);
  static void End(int& id, bool callFinish = true);  // the same, and sets the id to -1
  static void ClearGroup(int group);                 // calls no stop actions
  static bool IsGroupRunning(int group);
  static void CleanUp();  // stops all and forgets them; ids begin at 0 again

  static GenericPool& HostPool();
};
