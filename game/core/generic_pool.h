// Object pool: clones one prototype a number of times and reuses the clones.
#pragma once

#include <functional>
#include <memory>
#include <span>
#include <vector>

#include "engine/object/ref.h"
#include "engine/object/transform.h"

class GenericPool;
class SceneObject;

// An item of a pool, which owns it; so it cannot be a component, which its object owns. Callers keep a Ref to an item,
// since it dies with its pool.
class Poolable : public Referable {
 public:
  // Creates another item of the same kind under the parent. It keeps a reference to the pool.
  virtual std::unique_ptr<Poolable> Clone(SceneObject& parent, GenericPool& pool) = 0;
  virtual void Destroy() = 0;                  // its scene object
  virtual void OnInit() = 0;                   // it is handed out
  virtual void OnReturnToPool(bool init) = 0;  // it goes back; init: it was made just now
  virtual void ReturnToPool() = 0;             // hands itself back
  virtual int UniqueID() = 0;                  // among live items
  virtual Transform* GetTransform() = 0;       // null once its object is gone
};

class GenericPool : public Referable {
 public:
  static constexpr int BUFFER_INCREASE = 5;

  // The source must outlive the pool. A pool that is not persistent dies with the main scene. With cacheAndInstantiate
  // each Get makes a fresh clone and each Put destroys it, for prototypes that must not be reused.
  GenericPool(Poolable& source, int size, bool isPersistent, bool cacheAndInstantiate);
  ~GenericPool() override;

  // Returns a free item, and grows the pool when all are in use. Returns null once the pool is destroyed.
  template <class T>
  T* Get() {
    return static_cast<T*>(GetAny());
  }
  void Put(Poolable& item);

  int ActiveCount() const;
  void GetActiveItems(std::span<Poolable*> items) const;  // in slot order; as many as there is room for
  void ForEachActiveItems(const std::function<void(Poolable&)>& action);
  void Reset();    // takes every item back
  void Destroy();  // and every item, handed out or not; from now on the pool does nothing
  bool IsDestroyed() const { return destroyed; }

 protected:
  struct PoolItem {
    int instanceID = 0;
    std::unique_ptr<Poolable> instance;
    bool free = true;
  };
  virtual bool IsFree(const PoolItem& item) const { return !destroyed && item.free; }

 private:
  Poolable* GetAny();
  void Grow(int count);
  void PutUnderRoot(Poolable& item);

  Poolable& _source;
  bool _cacheAndInstantiate;
  bool destroyed = false;
  int _index = 0;  // where the next search begins
  std::vector<PoolItem> _poolItems;
  std::vector<std::unique_ptr<Poolable>> _handedOut;  // the fresh clones
  Ref<SceneObject> _root;
};
