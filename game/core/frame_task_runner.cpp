#include "game/core/frame_task_runner.h"

#include <map>

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/object/scene_object.h"
#include "game/core/generic_pool.h"

REGISTER_TYPE(FrameTaskRunner)

namespace {

// The object on which a task's routines run.
class PoolableHost : public Poolable {
 public:
  PoolableHost() {
    SceneObject& source = SceneObject::Create("Frame task");
    MakePersistent(source);
    source.Add<FrameTaskRunner>();
    Source = source;
    _id = source.InstanceId();
  }

  std::unique_ptr<Poolable> Clone(SceneObject& parent, GenericPool& pool) override {
    auto host = std::make_unique<PoolableHost>();
    host->Pool = pool;
    host->Source->SetParent(&parent, false);
    return host;
  }
  void Destroy() override { ::Destroy(Source.Get()); }
  void OnInit() override {
    if (!Source) return;
    Source->SetActive(true);
    Runner()->StopAll();
  }
  void OnReturnToPool(bool) override {
    if (!Source) return;
    Runner()->StopAll();
    Source->SetActive(false);
  }
  void ReturnToPool() override {
    if (Pool) Pool->Put(*this);
  }
  int UniqueID() override { return _id; }
  Transform* GetTransform() override { return Source ? &Source->GetTransform() : nullptr; }
  FrameTaskRunner* Runner() const { return Source ? Source->Find<FrameTaskRunner>() : nullptr; }

  Ref<SceneObject> Source;
  Ref<GenericPool> Pool;

 private:
  int _id = 0;
};

// Ends all tasks when the application does.
class FrameTaskWatcher : public Component {
 public:
  void OnDisable() override {
    GetApp().log.Info("Destroying the pool of frame tasks");
    FrameTaskRunner::CleanUp();
  }
};

// One task. Its host is missing only while the application ends.
struct Runner {
  Callback<> callBack;
  Ref<PoolableHost> host;
  int group;
  Ref<Referable> context;

  FrameTaskRunner* Host() const { return host ? host->Runner() : nullptr; }
  void Destroy(bool callFinish) const {
    FrameTaskRunner* runner = Host();
    if (!runner) return App::Current().log.Info("Trying to remove a null runner ");
    if (callFinish && context) runner->Guard(callBack);
    runner->StopAll();
    host->ReturnToPool();
  }
};

PerApp<std::unique_ptr<PoolableHost>> _prototype;
PerApp<std::unique_ptr<GenericPool>> _hostPool;
PerApp<std::map<int, Runner>> _cachedRunners;
PerApp<int> _id(0);

int Register(Ref<Referable> context, int group, Callback<> onWillStop) {
  auto* host = FrameTaskRunner::HostPool().Get<PoolableHost>();
  const int id = (*_id)++;
  _cachedRunners->emplace(id, Runner{std::move(onWillStop), host, group, std::move(context)});
  return id;
}

Routine Wrapped(Routine routine, int id) {
  try {
    co_await std::move(routine);
  } catch (...) {
    ReportException(std::current_exception(), "frame task");
  }
  FrameTaskRunner::DestroyRunner(id, true);
}

Routine Delayed(std::function<void()> func, float delay, Ref<Referable> context) {
  for (float timer = 0; timer < delay;) {
    timer += App::Current().clock.UnscaledDelta();
    co_await NextFrame();
  }
  if (context) func();
}

RoutineHandle Begin(int id, Routine routine) {
  FrameTaskRunner* runner = _cachedRunners->at(id).Host();
  return runner ? runner->Start(Wrapped(std::move(routine), id)) : RoutineHandle();
}

}  // namespace

GenericPool& FrameTaskRunner::HostPool() {
  if (!*_hostPool) {
    _prototype = std::make_unique<PoolableHost>();
    _hostPool = std::make_unique<GenericPool>(**_prototype, 64, true, false);
    _prototype->Destroy();  // clones are made without it
    SceneObject& watcher = SceneObject::Create("Frame task watcher");
    MakePersistent(watcher);
    watcher.Add<FrameTaskWatcher>();
  }
  return **_hostPool;
}

int FrameTaskRunner::RunOnce(Routine routine, Ref<Referable> context, int group, Callback<> onWillStop) {
  const int id = Register(std::move(context), group, std::move(onWillStop));
  Begin(id, std::move(routine));
  return id;
}

RoutineHandle FrameTaskRunner::RunOnceYield(Routine routine, Ref<Referable> context, int group, Callback<> onWillStop) {
  const int id = Register(std::move(context), group, std::move(onWillStop));
  return Begin(id, std::move(routine));
}

int FrameTaskRunner::RunDelayed(std::function<void()> func, float delay, Ref<Referable> context, int group) {
  const int id = Register(context, group, {});
  Begin(id, Delayed(std::move(func), delay, std::move(context)));
  return id;
}

void FrameTaskRunner::End(int& id, bool callFinish) { DestroyRunner(std::exchange(id, -1), callFinish); }

void FrameTaskRunner::DestroyRunner(int id, bool callFinish) {
  auto found = _cachedRunners->find(id);
  if (found == _cachedRunners->end()) return;
  // Removed first, since the stop action may itself start or stop tasks, this one included.
  const Runner runner = std::move(found->second);
  _cachedRunners->erase(found);
  runner.Destroy(callFinish);
}

void FrameTaskRunner::ClearGroup(int group) {
  std::vector<int> ids;
  for (auto& [id, runner] : *_cachedRunners) {
    if (runner.group == group) ids.push_back(id);
  }
  for (int id : ids) DestroyRunner(id, false);
}

bool FrameTaskRunner::IsGroupRunning(int group) {
  return std::any_of(_cachedRunners->begin(), _cachedRunners->end(),
                     [&](auto& entry) { return entry.second.group == group; });
}

void FrameTaskRunner::CleanUp() {
  // Swapped out first, since stop actions may themselves start or stop tasks.
  for (auto& [id, runner] : std::exchange(*_cachedRunners, {})) {
    if (FrameTaskRunner* host = runner.Host()) host->StopAll();
  }
  _id = 0;
}
