// Components that content connects to other objects.
#include "engine/content/scenes.h"
#include "engine/object/app.h"
#include "engine/object/world.h"
#include "game/core/follow_components.h"
#include "game/core/transform_animator.h"
#include "tests/support/content_folder.h"

namespace {

class Wiring : public testing::Test {
 protected:
  // The scene has to be written before Load reads it. Calling this again replaces the file, so a
  // test can open the stage anew. The step gives the load a frame to take effect.
  void Open(const std::string& objects) {
    folder.Write("stage.json", objects);
    app.Part<Scenes>().Load("stage");
    Step();
  }
  void Step(int frames = 1) {
    while (frames-- > 0) app.Step(1.0 / 60);
  }
  Transform& Find(const char* name) { return app.Objects().FindNamed(name)->GetTransform(); }

  ContentFolder folder{{{"scenes.json", R"({ "type": "SceneList", "scenes": ["stage", "other"] })"},
                        {"other.json", "[]"},
                        {"music.json", R"({ "position": [3, 0, 0], "rotation": [0, 90, 0] })"}}};
  App app{folder.Options()};
};

}  // namespace

TEST_F(Wiring, LastingObjectsAreMadeOnce) {
  app.Part<Scenes>().Load("other");
  // Two components ask for the same template and the stage is opened twice, so four requests must
  // end in one lasting object. The null entry has to be passed over.
  const char* objects = R"([
    { "components": [{ "type": "PersistentObjectInstantiator", "_templates": ["music", null] }] },
    { "components": [{ "type": "PersistentObjectInstantiator", "_templates": ["music"] }] } ])";
  Open(objects);
  app.Part<Scenes>().Unload("stage");
  Step();
  Open(objects);
  ASSERT_EQ(app.Objects().PersistentRoots().size(), 1u);
  // The template's own position of (3, 0, 0) is not used, while its rotation is.
  EXPECT_EQ(Find("music").Position(), Vector3::Zero);
  EXPECT_NEAR(Find("music").EulerAngles().y, 90, 0.01);
}

TEST_F(Wiring, AChainTrailsBehindItsHead) {
  Open(R"([
    { "name": "head", "components": [{ "type": "LaggedTransformFollow", "_isRoot": true, "_child": "middle" }] },
    { "name": "middle", "components": [{ "type": "LaggedTransformFollow", "_child": "tail" }] },
    { "name": "tail", "components": [{ "type": "LaggedTransformFollow" }] } ])");
  // Five seconds let the chain settle with each link 2 behind the one before, which puts the tail
  // at z = -4.
  Step(300);
  EXPECT_LT(Distance(Find("tail").Position(), {0, 0, -4}), 0.01f);
  Find("head").SetEulerAngles({0, 90, 0});
  Step();
  // The place follows at once: behind a head that faces +x is (-2, 0, 0). Only the rotation lags,
  // by 90 * 4 / 60 = 6 degrees for the middle and 6 * 4 / 60 = 0.4 for the tail.
  EXPECT_LT(Distance(Find("middle").Position(), {-2, 0, 0}), 0.01f);
  EXPECT_NEAR(Find("middle").EulerAngles().y, 6, 0.1);  // 4/60 of the way
  EXPECT_NEAR(Find("tail").EulerAngles().y, 0.4, 0.1);
}

TEST_F(Wiring, AnAnimatorMovesAnotherObjectUntilThatIsGone) {
  Open(R"([
    { "name": "animator", "components": [{ "type": "TransformAnimator", "_cachedTransform": "door",
        "_positionOffset": [4, 0, 0], "_totalTime": 1, "_loop": "repeat" }] },
    { "name": "door" } ])");
  Step(30);
  EXPECT_GT(Find("door").Position().x, 1);
  EXPECT_EQ(Find("animator").Position(), Vector3::Zero);
  Destroy(Find("door").Object());
  Step(5);  // an error would be in the log
  // With its target gone, the animator must not fall back on moving its own object.
  EXPECT_EQ(Find("animator").Position(), Vector3::Zero);
}
