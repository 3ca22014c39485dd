#include "engine/ui/canvas.h"

#include <set>

#include "engine/input/input.h"
#include "engine/object/app.h"
#include "engine/object/scene_object.h"
#include "engine/object/world.h"
#include "engine/render/camera.h"
#include "engine/render/graphics.h"
#include "engine/render/screen.h"
#include "engine/ui/canvases.h"
#include "engine/ui/image.h"
#include "engine/ui/rect_transform.h"
#include "engine/ui/screen_element.h"

namespace {

struct Rectangle {
  const char* name;
  Vector2 anchorMin{0.5f, 0.5f}, anchorMax{0.5f, 0.5f}, pivot{0.5f, 0.5f};
  Vector2 position{}, size{};
};

struct CanvasTest : testing::Test {
  App app;
  Canvases& canvases = app.Part<Canvases>();
  Camera& camera = AddCamera();
  SceneObject& root = AddCanvas(0);

  explicit CanvasTest(App::Options options = {.width = 1200, .height = 600}) : app(options) {}

  static Camera& AddCamera() {
    SceneObject& object = SceneObject::Create("UI Camera");
    object.GetTransform().SetPosition({100, -50, 20});
    object.GetTransform().SetEulerAngles({10, 70, 0});
    return object.Add<Camera>();
  }

  SceneObject& AddCanvas(int order) {
    SceneObject& object = SceneObject::Create("canvas");
    object.Add<RectTransform>();
    Canvas& canvas = object.Add<Canvas>();
    canvas.reference = {800, 600};
    canvas.camera = &camera;
    canvas.order = order;
    canvas.Fit();
    return object;
  }

  template <class T = ClickArea>
  T& Add(SceneObject& parent, const Rectangle& r) {
    SceneObject& object = app.Objects().Create(r.name, &parent);
    RectTransform& rectangle = object.Add<RectTransform>();
    rectangle.SetAnchors(r.anchorMin, r.anchorMax);
    rectangle.SetPivot(r.pivot);
    rectangle.SetAnchoredPosition(r.position);
    rectangle.SetSizeDelta(r.size);
    return object.Add<T>();
  }
};

}  // namespace

TEST_F(CanvasTest, ElementsStandOnTheirPixels) {
  struct Pixels {
    Vector2 min, max;
  };
  const struct {
    const char* parent;
    Rectangle rectangle;
    Pixels wide, small;
  } cases[] = {
      {"",
       {"left half", {0, 0}, {0.5f, 1}, {0.25f, 0.5f}, {}, {-20, -40}},
       {{5, 20}, {585, 580}},
       {{2.5f, 10}, {192.5f, 290}}},
      {"left half",
       {"in its corner", {0, 1}, {0, 1}, {0, 1}, {30, -30}, {100, 100}},
       {{35, 450}, {135, 550}},
       {{17.5f, 225}, {67.5f, 275}}},
      {"", {.name = "middle", .size = {100, 50}}, {{550, 275}, {650, 325}}, {{175, 137.5f}, {225, 162.5f}}},
      {"",
       {"corner", {1, 1}, {1, 1}, {1, 1}, {-10, -20}, {200, 100}},
       {{990, 480}, {1190, 580}},
       {{295, 240}, {395, 290}}},
  };
  for (const auto& one : cases) Add(*root.At(one.parent), one.rectangle);

  for (bool wide : {true, false}) {
    if (!wide) {
      app.Part<Screen>().SetResolution(400, 300, false);
      app.Step(0.02);
    }
    for (const auto& one : cases) {
      SCOPED_TRACE(one.rectangle.name + std::string(wide ? ", wide" : ", small"));
      const Pixels& pixels = wide ? one.wide : one.small;
      SceneObject& object = *app.Objects().FindNamed(one.rectangle.name);
      const Vector3 pivot = camera.WorldToScreen(object.GetTransform().Position());
      const Vector2 expected = pixels.min + Scale(pixels.max - pixels.min, one.rectangle.pivot);
      EXPECT_LT(Distance(Vector2{pivot.x, pivot.y}, expected), 0.01f) << pivot.x << ' ' << pivot.y;
      for (const Vector2& corner : {pixels.min, pixels.max}) {
        const Vector2 inwards = Normalised((pixels.min + pixels.max) / 2 - corner);
        EXPECT_EQ(canvases.HitsAt(corner + inwards).at(0), &object);
        const auto outside = canvases.HitsAt(corner - inwards);
        EXPECT_EQ(std::count(outside.begin(), outside.end(), &object), 0);
      }
    }
  }
}

TEST_F(CanvasTest, UprightScreensTurnTheReference) {
  app.Part<Screen>().SetResolution(600, 1200, false);
  app.Step(0);
  EXPECT_EQ(root.Find<RectTransform>()->Size(), (Vector2{600, 1200}));  // as wide as the turned reference, at least
  app.Part<Screen>().SetResolution(600, 600 * 4 / 3 - 1, false);
  app.Step(0);
  EXPECT_NEAR(root.Find<RectTransform>()->Size().y, 800, 1e-3f);  // and as high
  EXPECT_GT(root.Find<RectTransform>()->Size().x, 600);
}

TEST_F(CanvasTest, AnchoredAndLocalPositionFollowEachOther) {
  SceneObject& panel = Add(root, {.name = "panel", .position = {-200, 0}, .size = {300, 100}}).GetObject();
  SceneObject& button = Add(panel, {"button", {1, 1}, {1, 1}, {1, 1}, {-10.1f, -10}, {50, 20}}).GetObject();
  Transform& place = button.GetTransform();
  RectTransform& rectangle = *button.Find<RectTransform>();
  EXPECT_EQ(place.LocalPosition(), (Vector3{150 - 10.1f, 40, 0}));
  place.SetLocalPosition({100, 50, 3});
  EXPECT_EQ(rectangle.AnchoredPosition(), (Vector2{-50, 0}));
  rectangle.SetAnchoredPosition({-10.1f, 5});
  EXPECT_EQ(place.LocalPosition(), (Vector3{150 - 10.1f, 55, 3}));

  // It stays in its corner when its parent grows, and moves to the same corner of a new parent.
  panel.Find<RectTransform>()->SetSizeDelta({400, 100});
  rectangle.Update();
  EXPECT_EQ(place.LocalPosition(), (Vector3{200 - 10.1f, 55, 3}));
  button.SetParent(&root, false);
  EXPECT_EQ(rectangle.AnchoredPosition(), (Vector2{-10.1f, 5}));
  EXPECT_EQ(place.LocalPosition(), (Vector3{600 - 10.1f, 305, 3}));
  // Unless the new parent is set with its world position kept.
  const Vector3 before = place.Position();
  button.SetParent(&panel);
  EXPECT_LT(Distance(place.Position(), before), 1e-4f);
  EXPECT_NEAR(rectangle.AnchoredPosition().x, 600 - 10.1f, 0.01f);

  // A copy that was moved stays there.
  SceneObject& copy = app.Objects().Create("copy", &root);
  copy.SetActive(false);  // so that its fields are set before its creation callback
  copy.GetTransform().SetPosition(before);
  copy.Add<RectTransform>().SetAnchors({0, 0}, {0, 0});
  copy.SetActive(true);
  EXPECT_LT(Distance(copy.GetTransform().Position(), before), 1e-4f);
}

TEST_F(CanvasTest, TouchesKnowWhetherTheyBeganOnElements) {
  Input& input = app.Part<Input>();
  ClickArea& area = Add(root, {.name = "area", .size = {100, 100}});
  input.SetTouch(0, TouchPhase::Began, {640, 300});
  input.SetTouch(1, TouchPhase::Began, {700, 300});
  app.Step(0.02);
  input.SetTouch(0, TouchPhase::Moved, {800, 300});
  app.Step(0.02);
  EXPECT_TRUE(input.Touches().at(0).beganOverElements);
  EXPECT_FALSE(input.IsOverElements(input.Touches()[0].position));
  EXPECT_EQ(input.FreeFingers(), 1);

  const Vector2 middle{600, 300};
  auto isHit = [&] { return input.IsOverElements(middle); };
  EXPECT_TRUE(isHit());
  area.takesHits = false;
  EXPECT_FALSE(isHit());
  area.takesHits = true;
  area.GetTransform().SetLocalScale({});  // like popups before they open
  EXPECT_FALSE(isHit());
  area.GetTransform().SetLocalScale(Vector3::One);
  root.SetActive(false);
  EXPECT_FALSE(isHit());
  root.SetActive(true);
  EXPECT_TRUE(isHit());
}

TEST_F(CanvasTest, ConvertsScreenPointsToLocalOnes) {
  RectTransform& rectangle = *Add(root, {.name = "joystick", .position = {100, 50}, .size = {100, 100}}).Rectangle();
  const Vector2 local = ScreenToLocal(rectangle, {710, 330}, &camera).value();
  EXPECT_LT(Distance(local, {10, -20}), 0.01f);
  EXPECT_FALSE(ScreenToLocal(rectangle, {710, 330}, nullptr));
  rectangle.GetTransform().SetLocalEulerAngles({0, 90, 0});
  EXPECT_FALSE(ScreenToLocal(rectangle, {710, 330}, &camera));
}

namespace {

struct DrawnCanvas : CanvasTest {
  DrawnCanvas() : CanvasTest({.offscreen = true, .width = 120, .height = 60}) {}

  Image& AddImage(SceneObject& parent, const Rectangle& rectangle, const Colour& colour) {
    Image& image = Add<Image>(parent, rectangle);
    image.SetColour(colour);
    return image;
  }
};

}  // namespace

// Children are above their parents, later siblings above earlier ones, and higher canvases on top: for drawing and for
// touches.
TEST_F(DrawnCanvas, TheTopmostElementIsHitFirst) {
  SceneObject& above = AddCanvas(2);
  AddImage(above, {.name = "above", .position = {300, 0}, .size = {200, 200}}, {1, 1, 0, 1});
  SceneObject& first =
      AddImage(root, {.name = "first", .position = {-300, 0}, .size = {400, 400}}, {1, 0, 0, 1}).GetObject();
  AddImage(root, {.name = "second", .size = {400, 300}}, {0, 1, 0, 1});
  AddImage(first, {.name = "child", .position = {150, 0}, .size = {200, 500}}, {0, 0, 1, 1});
  AddImage(root, {.name = "hidden", .size = {900, 500}}, {1, 1, 1, 1}).SetEnabled(false);
  AddImage(root, {.name = "third", .position = {350, 0}, .size = {400, 100}}, {0, 1, 1, 1});
  app.Step(0.02);
  const Picture picture = app.Part<Graphics>().ReadFrame();
  std::set<std::string> seen;
  for (int x = 5; x < 120; x += 10) {
    for (int y : {7, 17, 30}) {
      const auto hits = canvases.HitsAt({static_cast<float>(x) + 0.5f, static_cast<float>(y) + 0.5f});
      if (hits.empty()) continue;
      EXPECT_EQ(ToHex(picture.At(x, y)), ToHex(hits[0]->Find<Image>()->GetColour()))
          << hits[0]->Name() << x << ' ' << y;
      seen.insert(hits[0]->Name());
    }
  }
  EXPECT_EQ(seen, (std::set<std::string>{"above", "child", "first", "second", "third"}));
}
