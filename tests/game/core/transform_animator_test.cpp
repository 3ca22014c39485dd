/*
 * Plays TransformAnimator over simulated time and compares the object's position, rotation and
 * scale with what its fields ask for. The fixture builds one animated object from JSON and holds
 * it by reference, and its Step divides a span of time into ten frames. Loose tolerances are used
 * in the middle of a run and exact values at its end, because a finished run must land precisely
 * on its goal. The last test covers an unattended app, where an animator may switch itself off.
 */
#include "game/core/transform_animator.h"

#include "engine/object/app.h"
#include "engine/object/record_text.h"
#include "engine/object/scene_object.h"
#include "engine/physics/collider.h"
#include "engine/render/renderer.h"
#include "engine/ui/rect_transform.h"

namespace {

class Animator : public testing::Test {
 protected:
  // Activated after its fields are set, as in a scene.
  TransformAnimator& Make(const char* fields) {
    object = SceneObject::Create("animated");
    object->SetActive(false);
    auto& animator = object->Add<TransformAnimator>();
    EXPECT_TRUE(RecordFromText(animator.Type().description, static_cast<Component*>(&animator), fields));
    object->SetActive(true);
    return animator;
  }
  Vector3 Place() { return object->GetTransform().LocalPosition(); }
  void Step(double seconds) {
    for (int i = 0; i < 10; ++i) app.Step(seconds / 10);
  }

  App app;
  Ref<SceneObject> object;
};

}  // namespace

TEST_F(Animator, RunsOnceAndStays) {
  auto& animator = Make(R"({"_positionOffset": [4, 0, 0], "_totalTime": 1, "_easeCurve": "linear"})");
  EXPECT_EQ(Place(), Vector3::Zero);
  Step(0.5);
  // At 4 units a second each of the ten frames moves the object by 0.2, so the tolerance allows
  // for two frames of delay.
  EXPECT_NEAR(Place().x, 2, 0.5);
  EXPECT_TRUE(animator.Playing());
  Step(1);
  EXPECT_EQ(Place(), (Vector3{4, 0, 0}));
  EXPECT_FALSE(animator.Playing());
  // Playing in reverse starts from the far end, so nothing jumps at the call, and the run ends
  // exactly at the origin.
  animator.Play(true);
  EXPECT_EQ(Place(), (Vector3{4, 0, 0}));
  Step(1.2);
  EXPECT_EQ(Place(), Vector3::Zero);
}

TEST_F(Animator, GoesOutAndBackAsOftenAsAsked) {
  auto& animator = Make(
      R"({"_positionOffset": [4, 0, 0], "_totalTime": 1, "_easeCurve": "linear", "_loop": "pingpong", "_loopCount": 2})");
  // The count is of single legs, not of round trips: out in the first second, back in the next,
  // and finished by 2.5 s. Two round trips would still be running then.
  Step(1);
  EXPECT_GT(Place().x, 3);
  EXPECT_TRUE(animator.Playing());
  Step(1.5);
  EXPECT_EQ(Place(), Vector3::Zero);
  EXPECT_FALSE(animator.Playing());
}

TEST_F(Animator, GoesRoundAndRound) {
  Make(R"({"_totalTime": 4, "_easeCurve": "linear", "_rotationOffset": [0, 360, 0], "_loop": "repeat"})");
  // A full turn in 4 s is 90 degrees a second. The fourth second closes the circle, and the fifth
  // shows that a new round has begun.
  for (const float degrees : {90, 180, 270, 0, 90}) {
    Step(1);
    EXPECT_LT(Angle(object->GetTransform().LocalRotation(), Quaternion::FromEuler({0, degrees, 0})), 1) << degrees;
  }
}

TEST_F(Animator, GrowsByPartsOfItsSizeAndStartsAgainWhenEnabled) {
  auto& animator = Make(R"({"_scaleOffset": [1, 1, 1], "_rotationOffset": [0, 90, 0]})");
  Transform& transform = object->GetTransform();
  Step(1);
  // An offset of 1 adds the object's whole size once more: 1 + 1 * 1 = 2.
  EXPECT_EQ(transform.LocalScale(), (Vector3{2, 2, 2}));
  EXPECT_NEAR(transform.LocalEulerAngles().y, 90, 0.01);
  object->SetActive(false);
  object->SetActive(true);
  // Enabling returns to the original size. Starting from the current 2 would let the object grow
  // further with each run.
  EXPECT_EQ(transform.LocalScale(), Vector3::One);
  animator.SetTotalTime(0);  // must not divide by 0
  Step(0.1);
  EXPECT_EQ(transform.LocalScale(), (Vector3{2, 2, 2}));
}

TEST(UnattendedAnimator, MovesOnlyWhatCanBeTouched) {
  App app({.unattended = true});
  App::Scope scope(app);
  // The two passes differ only in the collider, so a renderer alone does not keep the animator
  // running. The collider sits on the child, which means that the search has to go below the
  // animator's own object.
  for (const bool isSolid : {false, true}) {
    SceneObject& object = SceneObject::Create("animated");
    object.Add<TransformAnimator>();
    SceneObject& child = SceneObject::Create("child");
    child.SetParent(&object, false);
    child.Add<MeshRenderer>();
    if (isSolid) child.Add<SphereCollider>();
    for (int i = 0; i < 3; ++i) app.Step(0.1);
    EXPECT_EQ(object.Find<TransformAnimator>()->IsEnabled(), isSolid);
  }
}
