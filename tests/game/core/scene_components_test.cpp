/*
 * Checks components whose result depends on something outside them: a target, a parent, other
 * cameras, a menu, child renderers, keys or fingers. Most tests build the component from JSON
 * fields, change its neighbour, step the app and read what came of it. The touch tests set the
 * state of the input first and step the app, and only then is that frame's gesture read. Several
 * of them also remove or disable a part to see what is left behind.
 */
#include "game/core/scene_components.h"

#include <cmath>

#include "engine/input/input.h"
#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/object/record_text.h"
#include "engine/object/world.h"
#include "engine/render/camera.h"
#include "engine/render/screen.h"
#include "engine/ui/canvas.h"
#include "engine/ui/rect_transform.h"
#include "engine/ui/screen_element.h"
#include "game/core/drag_touch_detector.h"
#include "game/core/follow_components.h"
#include "game/core/material_modifier.h"
#include "game/core/object_tracker.h"
#include "game/core/touch_input.h"
#include "tests/support/app_test.h"

namespace {

class SceneComponents : public AppTest {
 protected:
  // Fills the fields while the object is inactive, so that the component is switched on with its
  // final values. Without this it would start with its defaults.
  template <class T>
  T& Make(const char* name, const char* fields = "{}") {
    SceneObject& object = SceneObject::Create(name);
    object.SetActive(false);
    T& component = object.Add<T>();
    EXPECT_TRUE(RecordFromText(component.Type().description, static_cast<Component*>(&component), fields));
    object.SetActive(true);
    return component;
  }
};

}  // namespace

TEST_F(SceneComponents, ATrackerKeepsItsPlaceBesideItsTarget) {
  SceneObject& target = SceneObject::Create("target");
  auto& tracker = Make<ObjectTracker>("tracker", R"({"_cameraOffset": -2})");
  tracker.Init(&target.GetTransform(), Vector3::Zero);
  // Both x and z take the camera offset of -2. The height is 1 plus the length of that flat
  // offset, sqrt(4 + 4) = 2.83, which makes 3.83.
  EXPECT_EQ(tracker.Offset(), (Vector3{-2, 1 + 2 * std::sqrt(2.0f), -2}));
  tracker.SetOffset({0, 3, 0});
  target.GetTransform().SetPosition({5, 0, 0});
  Step();
  EXPECT_EQ(tracker.GetTransform().Position(), (Vector3{5, 3, 0}));
  // Losing the target must leave the tracker where it last stood, at (5, 0, 0) plus the offset (0,
  // 3, 0), and not send it back to the origin.
  Destroy(target);
  Step(2);
  EXPECT_EQ(tracker.GetTransform().Position(), (Vector3{5, 3, 0}));
}

TEST_F(SceneComponents, KeepTheirAxesWhileTheParentTurns) {
  // Each case turns the parent only about the axis that its field keeps, so the child's world
  // rotation has to stay the identity.
  for (auto [field, turn] : {std::pair{R"({"_keepOriginalXRotation": true})", Vector3{30, 0, 0}},
                             {R"({"_keepOriginalYRotation": true})", {0, 130, 0}},
                             {R"({"_keepOriginalZRotation": true})", {0, 0, -40}}}) {
    SceneObject& parent = SceneObject::Create("parent");
    auto& kept = Make<KeepOriginalRotation>("kept", field);
    kept.GetObject().SetParent(&parent);
    // This frame passes before the parent turns, while the original rotation is still there to be
    // kept.
    Step();
    parent.GetTransform().SetEulerAngles(turn);
    Step();
    EXPECT_NEAR(Angle(kept.GetTransform().Rotation(), Quaternion::Identity), 0, 0.1) << field;
  }
}

TEST_F(SceneComponents, HoldAWorldRotation) {
  SceneObject& parent = SceneObject::Create("parent");
  // The flag exempts x from the fixed rotation, so x follows the parent's 20 while y is held at 40
  // against the parent's 130.
  auto& fixed = Make<SetWorldRotation>("fixed", R"({"_worldRotation": [0, 40, 0], "_keepOriginalXRotation": true})");
  fixed.GetObject().SetParent(&parent);
  parent.GetTransform().SetEulerAngles({20, 130, 0});
  Step();
  EXPECT_NEAR(fixed.GetTransform().EulerAngles().y, 40, 0.1);
  EXPECT_NEAR(fixed.GetTransform().EulerAngles().x, 20, 0.1);
}

TEST_F(SceneComponents, CamerasComeBackAsTheyWere) {
  auto& main = Make<Camera>("main", R"({"isMain": true})");
  // Nothing but its name sets this camera apart from "other", yet the cover switches it off as
  // well.
  auto& menu = Make<Camera>("3D menu camera");
  auto& other = Make<Camera>("other");
  auto& cover = Make<DisableCameras>("cover");
  EXPECT_FALSE(main.IsEnabled() || menu.IsEnabled());
  EXPECT_TRUE(other.IsEnabled());
  cover.SetEnabled(false);
  EXPECT_TRUE(main.IsEnabled() && menu.IsEnabled());
  // The menu camera is already off when the cover comes back, so the cover must remember each
  // camera's state and not simply enable all it knows. Destroying the cover has to restore them
  // just as disabling it does.
  menu.SetEnabled(false);
  cover.SetEnabled(true);
  Destroy(cover.GetObject());
  Step();
  EXPECT_TRUE(main.IsEnabled());
  EXPECT_FALSE(menu.IsEnabled());
}

TEST_F(SceneComponents, TheMenuKnowsWhatCoversIt) {
  MetaNotInModal::Init();
  // Init has run before the canvas exists, which is why a warning that names it is expected.
  EXPECT_TRUE(app.log.Expect(Log::Level::Warning, "Canvas Menu"));
  auto& camera = Make<Camera>("UI Camera");
  SceneObject& canvas = SceneObject::Create("Canvas Menu");
  canvas.Add<RectTransform>();
  canvas.Add<Canvas>().camera = camera;
  EXPECT_TRUE(MetaNotInModal::AreWeInModal());  // the first call with a menu only initialises
  Step();
  EXPECT_FALSE(MetaNotInModal::AreWeInModal());
  SceneObject& screen = SceneObject::Create("screen");
  screen.SetParent(&canvas, false);
  // Anchors at opposite corners stretch the screen over the whole canvas, so its click area covers
  // the menu.
  screen.Add<RectTransform>().SetAnchors({0, 0}, {1, 1});
  screen.Add<ClickArea>();
  Step();
  EXPECT_TRUE(MetaNotInModal::AreWeInModal());
}

TEST_F(SceneComponents, AModifierChangesRenderersAndPutsThemBack) {
  auto& modifier = Make<MaterialModifier>("modifier", R"({"_captureAllChildren": true, "_ignoreTag": "window"})");
  auto& painted = Make<MeshRenderer>("painted");
  auto& window = Make<MeshRenderer>("window");
  window.GetObject().SetTag("window");
  // The children and the tag arrive after the modifier was activated. It must still find them when
  // the colour is set, so a list taken once at activation would not do.
  painted.GetObject().SetParent(&modifier.GetObject());
  window.GetObject().SetParent(&modifier.GetObject());
  modifier.SetModifyColor(true);
  modifier.SetColor(Colour::Black);
  EXPECT_TRUE(painted.Values().Find(ValueIdOf("_Color")));
  EXPECT_TRUE(window.Values().IsEmpty());
  modifier.SetEnabled(false);
  // Putting back means removing the value altogether; writing the old colour would leave the list
  // filled.
  EXPECT_TRUE(painted.Values().IsEmpty());
}

TEST_F(SceneComponents, EscapeQuits) {
  Make<QuitOnEscapeOrBack>("quitter");
  Step();
  app.Part<Input>().SetKey(Key::Escape, true);
  Step();
  EXPECT_TRUE(app.HasEnded());
}

// ---- Touches

TEST_F(SceneComponents, TwoFingersTapTogether) {
  Input& input = app.Part<Input>();
  TouchInput touches(0.1f, 0.1f, 0.3f);
  // The second finger lands a frame after the first, so the two need not start together. The tap
  // is reported only in the frame of release. Five frames of holding still make a tap, forty are
  // too long.
  auto run = [&](int framesDown) {
    input.SetTouch(1, TouchPhase::Began, {100, 100});
    Step();
    touches.UpdateTouchInput();
    input.SetTouch(2, TouchPhase::Began, {900, 100});
    for (int i = 0; i < framesDown; ++i) {
      Step();
      EXPECT_FALSE(touches.UpdateTouchInput().bothTap);
    }
    input.SetTouch(1, TouchPhase::Ended, {100, 100});
    input.SetTouch(2, TouchPhase::Ended, {900, 100});
    Step();
    const bool bothTap = touches.UpdateTouchInput().bothTap;
    Step();
    return bothTap;
  };
  EXPECT_TRUE(run(5));
  EXPECT_FALSE(run(40));
}

TEST_F(SceneComponents, ArrowKeysTapLikeFingers) {
  Input& input = app.Part<Input>();
  TouchInput touches(0.1f, 0.1f, 0.3f);
  auto run = [&](std::initializer_list<Key> keys) {
    for (bool held : {true, false}) {
      for (Key key : keys) input.SetKey(key, held);
      Step();
      // On the release pass `held` is false and && skips the call, so the return statement makes
      // the one reading of that frame.
      EXPECT_FALSE(held && touches.EmulateTouchInput().bothTap);
    }
    return touches.EmulateTouchInput().bothTap;
  };
  EXPECT_FALSE(touches.EmulateTouchInput().bothTap);  // no key yet
  EXPECT_TRUE(run({Key::Left, Key::Right}));
  EXPECT_FALSE(run({Key::Left}));
}

TEST_F(SceneComponents, ADoubleTapStaysInOnePlace) {
  Input& input = app.Part<Input>();
  TouchInput touches(0.1f, 0.1f, 0.3f);
  auto tap = [&](float x) {
    bool doubleTap = false;
    for (TouchPhase phase : {TouchPhase::Began, TouchPhase::Ended}) {
      input.SetTouch(1, phase, {x, 100});
      Step(1);
      // The |= operator does not short-circuit, so the touches are updated in both frames even
      // after a double tap was found.
      doubleTap |= touches.UpdateTouchInput().doubleTap;
    }
    Step();
    return doubleTap;
  };
  Step(60);
  EXPECT_FALSE(tap(500));
  EXPECT_TRUE(tap(510));
  EXPECT_FALSE(tap(510));  // the third tap starts a new pair
  // The third tap has opened a new pair, so only the distance of 390 pixels keeps this one from
  // completing it.
  EXPECT_FALSE(tap(900));
}

TEST_F(SceneComponents, ThreeDragsAreNoticed) {
  app.Part<Screen>().SetDpi(400);  // half an inch is 140 of the game's pixels
  // At 140 pixels for half an inch, two inches are 560 pixels. The drags of 200 are therefore
  // valid but not long, and need company; the one of 600 is long.
  auto& detector = Make<DragTouchDetector>("detector", R"({"_minLongDragDistance": {"_inches": 2}})");
  int detected = 0;
  detector.OnDragDetected.Add(&detector, [&] { ++detected; });
  auto drag = [&](float pixels, int frames) {
    Input& input = app.Part<Input>();
    input.SetTouch(1, TouchPhase::Began, {0, 100});
    Step();
    for (int i = 1; i <= frames; ++i) {
      input.SetTouch(1, TouchPhase::Moved, {pixels * i / frames, 100});
      Step();
    }
    input.SetTouch(1, TouchPhase::Ended, {pixels, 100});
    Step(2);
  };
  for (int i = 0; i < 3; ++i) drag(130, 10);  // too short
  for (int i = 0; i < 3; ++i) drag(200, 1);   // too fast
  drag(200, 10);
  drag(200, 10);
  Step(60 * 6);  // forgotten
  drag(200, 10);
  drag(200, 10);
  // Four valid drags have been made by now, but the pause split them into two and two, so neither
  // group reached three.
  EXPECT_EQ(detected, 0);
  drag(200, 10);
  EXPECT_EQ(detected, 1);
  drag(600, 60);
  EXPECT_GT(detected, 1);  // a single long drag is enough
}
