/*
 * Tests the object pool with an item that writes down each call the pool makes on it. Every clone
 * shares the log of its source, so the order of calls across all items can be compared as one
 * list. The tests follow items from their making through Get and ReturnToPool to the end of the
 * pool, which comes by its destructor, by Destroy or with a scene.
 */
#include "game/core/generic_pool.h"

#include "engine/content/scenes.h"
#include "engine/object/app.h"
#include "engine/object/scene_object.h"
#include "tests/support/content_folder.h"

namespace {

class Item : public Poolable {
 public:
  explicit Item(std::vector<std::string>& calls) : calls(calls) { object = SceneObject::Create("item"); }
  // The constructor gives the clone a scene object of its own. The pool is set here because
  // ReturnToPool needs it; the source itself has none and must not be returned.
  std::unique_ptr<Poolable> Clone(SceneObject& parent, GenericPool& pool) override {
    auto clone = std::make_unique<Item>(calls);
    clone->object->SetParent(&parent, false);
    clone->pool = pool;
    return clone;
  }
  void Destroy() override {
    ::Destroy(object.Get());
    calls.push_back("destroy");
  }
  void OnInit() override { calls.push_back("init"); }
  void OnReturnToPool(bool init) override { calls.push_back(init ? "made" : "back"); }
  void ReturnToPool() override { pool->Put(*this); }
  int UniqueID() override { return object->InstanceId(); }
  // The object can be destroyed before the item, and the Ref is then empty, hence the null.
  Transform* GetTransform() override { return object ? &object->GetTransform() : nullptr; }

  std::vector<std::string>& calls;
  Ref<SceneObject> object;
  Ref<GenericPool> pool;
};

using Calls = std::vector<std::string>;

class Pool : public testing::Test {
 protected:
  // Empties the log as it reads it, so each check sees just the calls made since the one before.
  Calls Take() { return std::exchange(calls, {}); }
  // The order matters: the item creates a scene object and keeps a reference to the log, so both
  // the app and the log must exist before it and outlive it.
  App app;
  Calls calls;
  Item source{calls};
};

}  // namespace

TEST_F(Pool, HandsOutItsItemsInTurnAndGrows) {
  GenericPool pool(source, 3, true, false);
  EXPECT_EQ(Take(), (Calls{"made", "made", "made"}));
  Item* first = pool.Get<Item>();
  Item* second = pool.Get<Item>();
  Item* third = pool.Get<Item>();
  second->ReturnToPool();
  EXPECT_EQ(pool.ActiveCount(), 2);
  EXPECT_EQ(pool.Get<Item>(), second);  // the search wraps round
  EXPECT_EQ(Take(), (Calls{"init", "init", "init", "back", "init"}));
  // All three items are out, so the pool makes five more before it hands one over.
  Item* fourth = pool.Get<Item>();
  EXPECT_EQ(Take(), (Calls{"made", "made", "made", "made", "made", "init"}));
  Poolable* active[8] = {};
  pool.GetActiveItems(active);
  // Active items come first and in the order of the pool; the fifth place keeps the null it was
  // set to.
  EXPECT_EQ(std::vector(active, active + 5), (std::vector<Poolable*>{first, second, third, fourth, nullptr}));
  pool.Reset();
  EXPECT_EQ(pool.ActiveCount(), 0);
}

TEST_F(Pool, CreatesAndDestroysItemsWithoutReuse) {
  GenericPool pool(source, 0, true, true);
  Item* one = pool.Get<Item>();
  EXPECT_NE(pool.Get<Item>(), one);
  // Items made without reuse are not counted as active, though two are out.
  EXPECT_EQ(pool.ActiveCount(), 0);
  Take();
  one->ReturnToPool();
  EXPECT_EQ(Take(), (Calls{"back", "destroy"}));
}

TEST_F(Pool, DestroysItsItemsWithIt) {
  auto kept = std::make_unique<GenericPool>(source, 1, true, false);
  auto fresh = std::make_unique<GenericPool>(source, 0, true, true);
  const Ref<Item> one(kept->Get<Item>()), other(fresh->Get<Item>());
  const Ref<SceneObject> object = other->object;
  // Outside its parent the object no longer goes when the parent does, so the pool has to destroy
  // the item itself.
  object->SetParent(nullptr);  // carried away, as effects are
  kept.reset();
  fresh.reset();
  app.Step(0.02);
  EXPECT_FALSE(one || other || object);
}

TEST(ScenePool, EndsWithTheMainScene) {
  const ContentFolder folder({{"scenes.json", R"({ "type": "SceneList", "scenes": ["main", "walls"] })"},
                              {"main.json", "[]"},
                              {"walls.json", "[]"}});
  App app(folder.Options());
  Scenes& scenes = app.Part<Scenes>();
  scenes.Load("walls");
  scenes.Load("main");
  app.Step(0.02);
  Calls calls;
  Item source(calls);
  GenericPool pool(source, 1, false, false);
  // The pool outlives this scene and still hands out its item; it ends only when "main" is
  // unloaded.
  scenes.Unload("walls");  // in which the pool was made
  app.Step(0.02);
  Item* item = pool.Get<Item>();
  ASSERT_TRUE(item);
  scenes.Load("walls");
  app.Step(0.02);
  scenes.Unload("main");
  app.Step(0.02);
  EXPECT_TRUE(pool.IsDestroyed());
  item->ReturnToPool();
}

TEST_F(Pool, DoesNothingOnceDestroyed) {
  GenericPool pool(source, 1, true, false);
  Item* item = pool.Get<Item>();
  pool.Destroy();
  // Drops the calls made by Destroy, so that the empty log at the end speaks for Put, Reset and
  // Get alone.
  Take();
  pool.Put(*item);
  pool.Reset();
  EXPECT_EQ(pool.Get<Item>(), nullptr);
  EXPECT_EQ(pool.ActiveCount(), 0);
  EXPECT_EQ(Take(), Calls{});
}
