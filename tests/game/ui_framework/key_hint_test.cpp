// Pictures of keys are shown only to players who use a keyboard.
#include "engine/input/input.h"
#include "engine/ui/image.h"
#include "tests/support/app_test.h"

class KeyHints : public AppTest {};

TEST_F(KeyHints, FollowWhatThePlayerUses) {
  SceneObject& screen = MakeObject(R"({ "components": [{ "type": "Canvas" }], "children": [
      { "name": "space", "components": [{ "type": "RectTransform" }, { "type": "UIKeyHint" },
          { "type": "Image", "picture": "pictures/steering/key-space" }],
        "children": [{ "name": "letter" }] },
      { "name": "left", "components": [{ "type": "RectTransform" },
          { "type": "UIKeyHint", "_button": "pictures/steering/turn-left" },
          { "type": "Image", "picture": "pictures/steering/key-left" }] } ] })");
  Input& input = app.Part<Input>();
  const Image& space = *screen.At("space")->Find<Image>();
  const Image& left = *screen.At("left")->Find<Image>();
  Step();
  const Texture* key = left.Picture();
  input.SetTouch(Input::Mouse, TouchPhase::Began, {});
  Step(2);
  EXPECT_EQ(left.Picture(), key);
  input.SetTouch(Input::Mouse, TouchPhase::Ended, {});
  input.SetTouch(1, TouchPhase::Began, {});
  Step(2);
  input.SetTouch(1, TouchPhase::Ended, {});
  Step(2);
  EXPECT_NE(left.Picture(), key);
  EXPECT_FALSE(space.IsEnabled());
  EXPECT_FALSE(screen.At("space/letter")->IsActive());
  input.SetKey(Key::Left, true);
  Step(2);
  EXPECT_EQ(left.Picture(), key);
  EXPECT_TRUE(space.IsEnabled());
  EXPECT_TRUE(screen.At("space/letter")->IsActive());
}
