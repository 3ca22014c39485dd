// None of these tests needs a graphics context.
#include "engine/render/camera.h"

#include "engine/object/app.h"
#include "engine/object/scene_object.h"
#include "engine/render/graphics.h"
#include "engine/render/screen.h"

namespace {

void ExpectNear(const Vector3& a, const Vector3& b) {
  EXPECT_LT(Distance(a, b), 1e-3f) << a.x << ' ' << a.y << ' ' << a.z << " is not " << b.x << ' ' << b.y << ' ' << b.z;
}

}  // namespace

TEST(Camera, ConvertsPointsByTheDistanceAlongItsAxis) {
  App app({.width = 200, .height = 100});
  Camera& camera = SceneObject::Create("camera").Add<Camera>();
  camera.GetTransform().SetPosition({0, 0, -10});
  camera.SetEnabled(false);
  camera.size = 5;
  ExpectNear(camera.WorldToScreen({0, 0, 0}), {100, 50, 10});
  ExpectNear(camera.WorldToScreen({5, 2.5f, -7}), {150, 75, 3});
  ExpectNear(camera.ScreenToWorld({150, 75, 3}), {5, 2.5f, -7});

  camera.orthographic = false;
  camera.fieldOfView = 90;
  ExpectNear(camera.WorldToViewport({10, 5, 0}), {0.75f, 0.75f, 10});
  ExpectNear(camera.ViewportToWorld({0.75f, 0.75f, 20}), {20, 10, 10});
  ExpectNear(camera.WorldToViewport({0, 0, -30}), {0.5f, 0.5f, -20});  // behind it

  // A new resolution applies from the next frame on.
  app.Part<Screen>().SetResolution(100, 50, false);
  ExpectNear(camera.WorldToScreen({0, 0, 0}), {100, 50, 10});
  app.Step(0.02);
  ExpectNear(camera.WorldToScreen({0, 0, 0}), {50, 25, 10});
}

TEST(Camera, ShowsEnoughOnEachScreen) {
  const struct {
    int width, height;
    Vector3 corner;  // of what is seen
  } screens[] = {{200, 100, {20, 10}},
                 {100, 100, {12, 12}},
                 {75, 100, {16, 21.333f}},
                 {90, 160, {12, 21.333f}},
                 {50, 100, {12, 24}}};
  for (const auto& [width, height, corner] : screens) {
    App app({.width = width, .height = height});
    Camera& camera = SceneObject::Create("camera").Add<Camera>();
    camera.size = 10;
    camera.leastAspect = 1.2f;
    ExpectNear(camera.ViewportToWorld({1, 1, 0}), corner);
  }
}

TEST(Camera, IsFoundWhileItIsEnabled) {
  App app;
  Graphics& graphics = app.Part<Graphics>();
  EXPECT_EQ(graphics.MainCamera(), nullptr);
  Camera* cameras[4];
  const int depths[] = {5, 0, 5, -1};
  for (int i = 0; i < 4; ++i) {
    cameras[i] = &SceneObject::Create("camera").Add<Camera>();
    cameras[i]->depth = depths[i];
    cameras[i]->isMain = i >= 2;
  }
  EXPECT_EQ(graphics.Cameras(), (std::vector{cameras[3], cameras[1], cameras[0], cameras[2]}));
  EXPECT_EQ(graphics.MainCamera(), cameras[2]);
  cameras[2]->GetObject().SetActive(false);
  EXPECT_EQ(graphics.MainCamera(), cameras[3]);
  cameras[3]->SetEnabled(false);
  EXPECT_EQ(graphics.MainCamera(), nullptr);
  EXPECT_EQ(graphics.Cameras(), (std::vector{cameras[1], cameras[0]}));
}
