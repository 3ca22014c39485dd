/*
 * Keeps clones of the source under one root object and lends them out: GetAny marks a slot as
 * taken, and Put finds it again by the item's id and frees it. With cacheAndInstantiate the slots
 * are bypassed, so GetAny stores a new clone in _handedOut and Put destroys it. The pool owns the
 * items in both modes, and callers only borrow them. Once destroyed is set, GetAny returns null.
 */
#include "game/core/generic_pool.h"

#include <algorithm>

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/object/world.h"
#include "game/core/persistent_scene.h"
#include "game/core/pool_watcher.h"

GenericPool::GenericPool(Poolable& source, int size, bool isPersistent, bool cacheAndInstantiate)
    : _source(source), _cacheAndInstantiate(cacheAndInstantiate) {
  SceneObject& root = SceneObject::Create("");
  _root = root;
  if (isPersistent) {
    MakePersistent(root);
  } else {
    root.Add<PoolWatcher>().genericPool = this;
  }
  Grow(size);
  if (isPersistent) return;
  // This ties the pool's life to the main scene. If none is loaded yet, the root stays in the
  // scene where it was created.
  if (Scene* main = FindPersistentScene()) App::Current().Objects().MoveToScene(root, main);
}

GenericPool::~GenericPool() {
  Destroy();
  for (auto& clone : _handedOut) clone->Destroy();  // they could not be returned any more
}

void GenericPool::Grow(int count) {
  for (int i = 0; i < count; ++i) {
    auto clone = _source.Clone(*_root, *this);
    Poolable& item = *clone;
    const int id = item.UniqueID();
    _poolItems.push_back({id, std::move(clone), true});
    item.OnReturnToPool(true);
  }
}

Poolable* GenericPool::GetAny() {
  if (destroyed || !_root) return nullptr;
  if (_cacheAndInstantiate) {
    _handedOut.push_back(_source.Clone(*_root, *this));
    Poolable* clone = _handedOut.back().get();
    clone->OnInit();
    return clone;
  }
  const int size = static_cast<int>(_poolItems.size());
  // The search goes round the slots once, starting at _index: with 5 slots and _index 3 it tries
  // 3, 4, 0, 1, 2. If all are taken, Grow adds slots 5 to 9, slot 5 is handed out and _index
  // becomes 6.
  int position = _index;
  for (int probes = 0; probes < size && !IsFree(_poolItems[position]); ++probes) position = (position + 1) % size;
  if (size == 0 || !IsFree(_poolItems[position])) {
    position = size;
    Grow(BUFFER_INCREASE);
  }
  _index = (position + 1) % static_cast<int>(_poolItems.size());
  PoolItem& slot = _poolItems[position];
  if (!slot.instance->GetTransform()) {  // destroyed together with its parent
    App::Current().Retire(std::move(slot.instance));
    slot.instance = _source.Clone(*_root, *this);
    // The new clone has its own id, and Put would not find the slot under the old one.
    slot.instanceID = slot.instance->UniqueID();
  }
  slot.free = false;
  Poolable* item = slot.instance.get();
  item->OnInit();
  return item;
}

void GenericPool::PutUnderRoot(Poolable& item) {
  if (Transform* transform = item.GetTransform(); transform && _root) transform->Object().SetParent(_root.Get());
}

void GenericPool::Put(Poolable& item) {
  if (_cacheAndInstantiate) {
    item.OnReturnToPool(false);
    PutUnderRoot(item);
    item.Destroy();
    auto own = std::find_if(_handedOut.begin(), _handedOut.end(), [&](auto& one) { return one.get() == &item; });
    if (own == _handedOut.end()) return;
    App::Current().Retire(std::move(*own));  // the call may come from inside the item
    _handedOut.erase(own);
    return;
  }
  if (destroyed) return;
  const int id = item.UniqueID();
  auto slot = std::find_if(_poolItems.begin(), _poolItems.end(), [&](auto& one) { return one.instanceID == id; });
  if (slot == _poolItems.end()) return;
  // This refers to the item itself, not to its slot, so it stays valid when the vector moves.
  Poolable& own = *slot->instance;
  slot->free = true;
  own.OnReturnToPool(false);  // may make the pool grow, and the slots move
  PutUnderRoot(own);
}

int GenericPool::ActiveCount() const {
  // IsFree is false for every slot of a destroyed pool, so without this check they would all count
  // as active.
  if (destroyed) return 0;
  return static_cast<int>(std::count_if(_poolItems.begin(), _poolItems.end(), [&](auto& one) { return !IsFree(one); }));
}

void GenericPool::GetActiveItems(std::span<Poolable*> items) const {
  if (destroyed) return;
  size_t count = 0;
  for (auto& slot : _poolItems) {
    if (!IsFree(slot) && count < items.size()) items[count++] = slot.instance.get();
  }
}

void GenericPool::ForEachActiveItems(const std::function<void(Poolable&)>& action) {
  // The action may make the pool grow, or end it.
  for (size_t i = 0; i < _poolItems.size() && !destroyed; ++i) {
    if (!IsFree(_poolItems[i])) action(*_poolItems[i].instance);
  }
}

void GenericPool::Reset() {
  for (size_t i = 0; i < _poolItems.size() && !destroyed; ++i) {
    _poolItems[i].free = true;
    _poolItems[i].instance->OnReturnToPool(false);
  }
}

void GenericPool::Destroy() {
  if (destroyed) return;
  // Set before the items are destroyed, so that a Put or Destroy called from one of them returns
  // at once.
  destroyed = true;
  for (auto& slot : _poolItems) slot.instance->Destroy();
  ::Destroy(_root.Get());
}
