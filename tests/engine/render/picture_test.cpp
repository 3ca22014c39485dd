// Renders frames and reads back their pixels.
#include "engine/object/app.h"
#include "engine/object/scene_object.h"
#include "engine/object/world.h"
#include "engine/render/atmosphere.h"
#include "engine/render/built_in.h"
#include "engine/render/camera.h"
#include "engine/render/graphics.h"
#include "engine/render/line_renderer.h"
#include "engine/render/model.h"
#include "engine/render/palette.h"
#include "engine/render/render_texture.h"
#include "engine/render/renderer.h"
#include "engine/render/silhouette.h"
#include "engine/render/text_mesh.h"
#include "engine/render/world_picture.h"

namespace {

const Colour Red{1, 0, 0, 1}, Green{0, 1, 0, 1}, Blue{0, 0, 1, 1}, Grey{0.2f, 0.2f, 0.2f, 1}, Yellow{1, 1, 0, 1};
const ValueId ColourId = ValueIdOf("_Color");

struct Drawn : testing::Test {
  App app{{.offscreen = true, .width = 160, .height = 90}};
  Graphics& graphics = app.Part<Graphics>();
  Model cube;
  Material flat;

  Drawn() {
    ModelPart part;
    part.bevel = 0;
    part.painted = true;
    cube.Build({part});
    flat.shader = Shader::Flat;
  }

  Camera& AddCamera(const Vector3& position, LayerMask mask, int depth) {
    Camera& camera = SceneObject::Create("camera").Add<Camera>();
    camera.GetTransform().SetPosition(position);
    camera.GetTransform().SetForward(-position);
    camera.size = 5;
    camera.mask = mask;
    camera.depth = depth;
    camera.clearing = depth == 0 ? Clearing::Colour : Clearing::Nothing;
    camera.clearColour = Grey;
    return camera;
  }

  MeshRenderer& AddCube(const Vector3& position, const Colour& colour, int layer = 0) {
    SceneObject& object = SceneObject::Create("cube");
    object.SetLayer(layer);
    object.GetTransform().SetPosition(position);
    MeshRenderer& renderer = object.Add<MeshRenderer>();
    renderer.SetMesh(&cube);
    renderer.SetMaterial(&flat);
    SetOwn(renderer, colour);
    return renderer;
  }

  static void SetOwn(Renderer& renderer, const Colour& colour) {
    ShaderParameters values = renderer.Values();
    values.Set(ColourId, colour);
    renderer.SetValues(values);
  }

  // The colour at the pixel where a camera shows a point of the world.
  std::string Seen(const Camera& camera, const Vector3& world) {
    const Vector3 at = camera.WorldToScreen(world);
    return ToHex(graphics.ReadFrame().At(static_cast<int>(at.x), static_cast<int>(at.y)));
  }
};

}  // namespace

TEST_F(Drawn, CubesAppearWhereTheirCameraProjectsThem) {
  Camera& world = AddCamera({-17.5f, 24.5f, -17.5f}, LayerMask::Of(0), 0);
  Camera& front = AddCamera({10, 20, 5}, LayerMask::Of(3), 1);
  const Vector3 right{4, 0, -1}, up{1, 3, 2}, own{-2, 1, 2};
  AddCube(right, Red);
  AddCube(up, Green);
  AddCube(own, Blue, 3);
  AddCube({-3, 0, -3}, Yellow, 5);  // no camera sees this layer
  app.Step(0.02);
  EXPECT_EQ(Seen(world, right), ToHex(Red));
  EXPECT_EQ(Seen(world, up), ToHex(Green));
  EXPECT_EQ(Seen(front, own), ToHex(Blue));
  EXPECT_EQ(Seen(world, {-3, 0, -3}), ToHex(Grey));

  // Also with perspective; nearer things hide those behind them.
  front.SetEnabled(false);
  world.orthographic = false;
  world.fieldOfView = 20;
  AddCube(up + Normalised(Vector3{-17.5f, 24.5f, -17.5f} - up) * 5, Yellow);
  app.Step(0.02);
  EXPECT_EQ(Seen(world, right), ToHex(Red));
  EXPECT_EQ(Seen(world, up), ToHex(Yellow));
}

TEST_F(Drawn, ALaterCameraDrawsOverAnEarlierOne) {
  Camera& above = AddCamera({0, 10, -1}, LayerMask::Of(1), 7);
  AddCamera({0, 10, -1}, LayerMask::Of(0), 0);
  AddCube({0, 2, 0}, Red, 0);  // nearer, but drawn by the earlier camera
  AddCube({0, 0, 0}, Blue, 1);
  app.Step(0.02);
  EXPECT_EQ(Seen(above, {0, 0, 0}), ToHex(Blue));
}

TEST_F(Drawn, RendererValuesOverrideMaterialsWhichOverrideGlobalOnes) {
  Camera& camera = AddCamera({0, 10, -10}, LayerMask::Everything, 0);
  MeshRenderer& cube = AddCube({}, Red);
  flat.values.Set(ColourId, Green);
  graphics.SetGlobal(ColourId, Blue);
  auto seen = [&] {
    app.Step(0.02);
    return Seen(camera, {});
  };
  EXPECT_EQ(seen(), ToHex(Red));

  Material other;  // own values survive a change of material
  other.shader = Shader::Flat;
  cube.SetMaterial(&other);
  EXPECT_EQ(seen(), ToHex(Red));
  cube.SetMaterial(&flat);

  cube.SetValues({});
  EXPECT_EQ(seen(), ToHex(Green));
  flat.values.Clear();
  EXPECT_EQ(seen(), ToHex(Blue));

  flat.values.Set(ValueIdOf("_FlashAmount"), 1.5f);
  EXPECT_EQ(seen(), ToHex(Colour::White));
}

TEST_F(Drawn, ADecalCoversThePaintWhereItIsOpaqueAndIsTinted) {
  Camera& camera = AddCamera({0, 10, -10}, LayerMask::Everything, 0);
  ModelPart part;
  part.colour = "#00FF00";
  part.painted = true;
  Model green;
  green.Build({part});
  MeshRenderer& cube = AddCube({}, Colour::White);
  cube.SetMesh(&green);
  auto seenWith = [&](const Colour& tint, std::vector<uint8_t> pixel) {
    Texture decal;
    decal.SetPixels({1, 1, std::move(pixel)});
    ShaderParameters values;
    values.Set(ColourId, tint);
    values.Set(ValueIdOf("_DecalTex"), &decal);
    cube.SetValues(values);
    app.Step(0.02);
    return Seen(camera, {});
  };
  EXPECT_EQ(seenWith(Colour::White, {255, 0, 0, 255}), ToHex(Red));
  EXPECT_EQ(seenWith(Colour::White, {255, 0, 0, 0}), ToHex(Green));
  EXPECT_EQ(seenWith(Colour::Black, {255, 0, 0, 255}), ToHex(Colour::Black));  // as locked vehicles are shown
}

TEST_F(Drawn, AOneFrameMeshIsGoneInTheNextFrame) {
  Camera& camera = AddCamera({0, 10, -10}, LayerMask::Of(2), 0);
  ShaderParameters values;
  values.Set(ColourId, Green);
  graphics.DrawMesh(cube, 0, &flat, Matrix4(), 2, values);
  graphics.DrawMesh(cube, 0, &flat, Matrix4(), 1, {});  // no camera sees it
  values.Set(ColourId, Red);                            // too late for the call above
  app.Step(0.02);
  EXPECT_EQ(Seen(camera, {}), ToHex(Green));
  app.Step(0.02);
  EXPECT_EQ(Seen(camera, {}), ToHex(Grey));
}

TEST_F(Drawn, LinesAreSeenFromEverySide) {
  Camera& camera = AddCamera({3, 10, -10}, LayerMask::Everything, 0);
  LineRenderer& line = SceneObject::Create("line").Add<LineRenderer>();
  const Vector3 points[] = {{-2, 0, 0}, {2, 0, 0}, {2, 0, 3}};
  line.SetPoints(points);
  line.SetWidth(0.5f);
  line.SetColours(Blue, Blue);
  graphics.DrawLine({-2, 0, -2}, {2, 0, -2}, Red);  // the switch is off
  app.Step(0.02);
  EXPECT_EQ(Seen(camera, {1, 0, 0}), ToHex(Blue));
  EXPECT_EQ(Seen(camera, {2, 0, 2}), ToHex(Blue));
  EXPECT_EQ(Seen(camera, {0, 0, -2}), ToHex(Grey));

  graphics.SetDebugLines(true);
  graphics.DrawLine({-2, 0, -2}, {2, 0, -2}, Red, 0.05);
  for (bool there : {true, true, true, false}) {
    app.Step(0.02);
    EXPECT_EQ(Seen(camera, {0, 0, -2}) != ToHex(Grey), there);
  }
}

TEST_F(Drawn, TheSunLightsOneSideAndCastsShadows) {
  Camera& camera = AddCamera({-10, 14, -10}, LayerMask::Everything, 0);
  Material lit;
  SceneObject& ground = SceneObject::Create("ground");
  ground.GetTransform().SetLocalScale({20, 1, 20});
  ground.GetTransform().SetPosition({0, -0.5f, 0});
  ground.Add<MeshRenderer>().SetMesh(&cube);
  AddCube({0, 1, 0}, Colour::White).SetMaterial(&lit);
  app.Step(0.02);
  auto brightness = [&](const Vector3& at) {
    const Vector3 screen = camera.WorldToScreen(at);
    return graphics.ReadFrame().At(static_cast<int>(screen.x), static_cast<int>(screen.y)).g;
  };
  // Without an Atmosphere the sun shines along its default angles.
  const Vector3 sunlight = Quaternion::FromEuler({50, -20, 0}) * Vector3::Forward;
  const Vector3 shadow = Vector3{0, 1, 0} + sunlight / -sunlight.y;
  EXPECT_GT(brightness({-3, 0, -3}), brightness(shadow) + 0.15f);
}

// Or they would change when the quality falls while the player looks at the menu's stage.
TEST_F(Drawn, CloseViewsHaveRicherColoursOnWeakDevicesToo) {
  Camera& camera = AddCamera({-10, 14, -10}, LayerMask::Everything, 0);
  auto& light = SceneObject::Create("light").Add<Atmosphere>();
  Material lit;
  AddCube({0, 0, 0}, {0.4f, 0.8f, 0.3f, 1}).SetMaterial(&lit);
  const Vector3 top = camera.WorldToScreen({0, 0.5f, 0});
  auto blue = [&](float polish) {
    light.polish = polish;
    app.Step(0.02);
    return graphics.ReadFrame().At(static_cast<int>(top.x), static_cast<int>(top.y)).b;
  };
  graphics.SetQuality(0);
  EXPECT_LT(blue(1), blue(0) - 0.04f);
}

TEST_F(Drawn, StaticSceneryTakesFewDrawCalls) {
  graphics.SetQuality(0);
  Camera& camera = AddCamera({0, 10, -10}, LayerMask::Everything, 0);
  constexpr int Count = 12;
  std::vector<Model> shapes(Count);
  std::vector<MeshRenderer*> things;
  for (int i = 0; i < Count; ++i) {
    ModelPart part;
    part.glow = 1;
    part.colour = "#FF0000";
    shapes[i].Build({part});
    things.push_back(&SceneObject::Create("thing").Add<MeshRenderer>());
    things[i]->SetMesh(&shapes[i]);
    things[i]->GetTransform().SetPosition({static_cast<float>(i) - 6, 0, 0});
  }
  auto after = [&](int frames) {
    for (int i = 0; i < frames; ++i) app.Step(0.02);
    return graphics.LastFrame().drawCalls;
  };
  auto isSeen = [&](const Vector3& at) { return Seen(camera, at) != ToHex(Grey); };
  EXPECT_EQ(after(1), Count);
  EXPECT_EQ(after(20), 1);
  EXPECT_TRUE(isSeen({-1, 0, 0}));

  // Scenery that changes later is shown correctly from the next frame on.
  things[5]->GetTransform().SetPosition({0, 0, 3});
  things[6]->SetEnabled(false);
  Destroy(things[7]->GetObject());
  EXPECT_EQ(after(1), 2);
  EXPECT_FALSE(isSeen({-1, 0, 0}) || isSeen({0, 0, 0}));
  EXPECT_TRUE(isSeen({0, 0, 3}));
  after(1);
  EXPECT_FALSE(isSeen({1, 0, 0}));
  EXPECT_TRUE(isSeen({2, 0, 0}));
}

TEST_F(Drawn, AScreenFullOfTextsAndPicturesTakesFewDrawCalls) {
  Mesh& square = app.Part<BuiltIn>().square;
  Material clear;
  clear.shader = Shader::Clear;
  Texture pictures[60];
  for (int i = 0; i < 60; ++i) {
    const auto shade = static_cast<uint8_t>(4 * i);
    pictures[i].SetPixels({1, 1, {shade, 255, shade, 255}});
  }
  std::vector<TextMesh> texts(400);
  auto place = [](int i) { return Matrix4::TRS({2.0f * i, 45, 0}, Quaternion::Identity, {4, 4, 4}); };
  for (int frame = 0; frame < 2; ++frame) {
    for (int i = 0; i < 1600; ++i) {
      ShaderParameters values;
      values.Set(ValueIdOf("_MainTex"), &pictures[i % 60]);
      graphics.DrawOnScreen(square, &clear, place(i), values);
      TextMesh& text = texts[i / 4];
      if (i % 4 || !text.Update(app, std::to_string(i), {})) continue;
      graphics.DrawOnScreen(text.mesh, &app.Part<TextureAtlas>().Look(), place(i + 1000));
    }
    app.Step(0.02);
  }
  EXPECT_LT(graphics.LastFrame().drawCalls, 10);
  EXPECT_EQ(ToHex(graphics.ReadFrame().At(20, 45)), ToHex(Colour{44 / 255.0f, 1, 44 / 255.0f, 1}));
}

// Each picture fills a quarter of a page. So the GPU needs a larger copy of the atlas, and the first pictures must be
// copied from the old one.
TEST_F(Drawn, PicturesSurviveTheGrowthOfTheAtlas) {
  Camera& camera = AddCamera({0, 0, -10}, LayerMask::Everything, 0);
  const Colour colours[] = {Red, Green, Blue};
  std::vector<Texture> pictures(17);
  auto show = [&](int i) {
    Picture plain{500, 500, {}};
    for (int pixel = 0; pixel < 500 * 500; ++pixel) {
      for (float part : {colours[i % 3].r, colours[i % 3].g, colours[i % 3].b, 1.0f}) {
        plain.pixels.push_back(static_cast<uint8_t>(255 * part));
      }
    }
    pictures[i].SetPixels(std::move(plain));
    WorldPicture& shown = SceneObject::Create("picture").Add<WorldPicture>();
    shown.GetTransform().SetPosition({static_cast<float>(i % 5) * 2 - 4, static_cast<float>(i / 5) * 2 - 4, 0});
    shown.SetPicture(&pictures[i]);
  };
  show(0);
  app.Step(0.02);
  for (int i = 1; i < 17; ++i) show(i);
  app.Step(0.02);
  EXPECT_EQ(Seen(camera, {-4, -4, 0}), ToHex(Red));
  EXPECT_EQ(Seen(camera, {-2, -4, 0}), ToHex(Green));
  EXPECT_EQ(Seen(camera, {-2, 2, 0}), ToHex(Green));
}

TEST_F(Drawn, ACameraDrawsIntoATextureThatOthersShow) {
  Camera& screen = AddCamera({0, 10, -10}, LayerMask::Of(0), 0);
  Camera& second = AddCamera({0, 10, -10}, LayerMask::Of(1), 0);
  RenderTexture texture(40, 30);
  second.target = &texture;
  Material shown;
  shown.shader = Shader::Flat;
  shown.values.Set(ValueIdOf("_MainTex"), &texture);
  MeshRenderer& square = AddCube({}, Colour::White);
  square.SetMesh(&app.Part<BuiltIn>().square);
  square.SetMaterial(&shown);
  square.GetTransform().SetPose({}, screen.GetTransform().Rotation());
  app.Step(0.02);
  EXPECT_EQ(Seen(screen, {}), ToHex(Grey));
  AddCube({}, Red, 1).GetTransform().SetScale({20, 6, 9});
  app.Step(0.02);
  EXPECT_EQ(ToHex(graphics.Read(texture).At(20, 15)), ToHex(Red));
  EXPECT_EQ(Seen(screen, {}), ToHex(Red));
  EXPECT_GT(graphics.ReadFrame(16, 9).At(8, 4).r, 0.45f);

  // The driver may reuse the name of a deleted texture.
  for (int i = 0; i < 3; ++i) {
    RenderTexture next(40, 30);
    EXPECT_TRUE(graphics.Read(next).pixels.empty());
    second.target = &next;
    app.Step(0.02);
    EXPECT_EQ(ToHex(graphics.Read(next).At(20, 15)), ToHex(Red));
  }
}

TEST_F(Drawn, ASilhouetteHasADarkLineAndShowsThroughWhatHidesIt) {
  Camera& camera = AddCamera({0, 0, -10}, LayerMask::Everything, 0);
  camera.clearColour = Colour::White;
  ModelPart part;
  part.shape = Shape::Sphere;
  part.painted = true;
  part.size = Vector3::One * 2;
  cube.Build({part});
  SceneObject& left = AddCube({-1, 0, 0}, Yellow).GetObject();
  AddCube({1, 0, 2}, Yellow).GetObject().Add<Silhouette>();
  left.Add<Silhouette>();
  app.Step(0.02);
  auto brightness = [&](float x, float y) {
    const Vector3 at = camera.WorldToScreen({x, y, 0});
    return graphics.ReadFrame().At(static_cast<int>(at.x), static_cast<int>(at.y)).g;
  };
  EXPECT_EQ(brightness(-1, 0), 1);
  EXPECT_LT(brightness(-1, 1.03f), 0.9f);
  EXPECT_LT(brightness(0.04f, 0), 0.9f);
  EXPECT_EQ(brightness(-1, 1.5f), 1);

  AddCube({-1, 0, -3}, Blue);  // hides the left one
  app.Step(0.02);
  EXPECT_GT(brightness(-1, 0), 0.4f);
  EXPECT_LT(brightness(-1, 0), 0.8f);
}

TEST_F(Drawn, FarCamerasSeeTheSameShadows) {
  Material lit;
  SceneObject& ground = SceneObject::Create("ground");
  ground.GetTransform().SetLocalScale({40, 1, 40});
  ground.GetTransform().SetPosition({0, -0.5f, 0});
  ground.Add<MeshRenderer>().SetMesh(&cube);
  AddCube({0, 1, 0}, Colour::White).SetMaterial(&lit);
  Camera& camera = AddCamera({0, 14, 10}, LayerMask::Everything, 0);
  camera.far = 1000;
  const Vector3 sunlight = Quaternion::FromEuler({50, -20, 0}) * Vector3::Forward;
  std::string open;
  auto expectShadow = [&](const Vector3& place) {
    camera.GetTransform().SetPosition(place);
    app.Step(0.02);
    const std::string dark = Seen(camera, Vector3{0, 1, 0} + sunlight / -sunlight.y), light = Seen(camera, {4, 0, -3});
    EXPECT_NE(dark, light) << place.y;
    if (open.empty()) open = light;
    EXPECT_EQ(light, open) << place.y;
  };
  for (const float away : {1.0f, 20.0f}) expectShadow(Vector3{0, 14, 10} * away);
  // Menus show the horizon, where the upper edges of the view frustum never reach the ground.
  camera.orthographic = false;
  camera.fieldOfView = 34;
  camera.GetTransform().SetForward({0, -0.17f, -1});
  expectShadow({0, 3.4f, 13});
}

// A stage beside the arena, made of the same models.
TEST_F(Drawn, ACameraMayHaveItsOwnAtmosphere) {
  Palette arena, menu;
  arena.Set("leaf", Red);
  menu.Set("leaf", Green);
  Model tree;
  ModelPart part;
  part.colour = "leaf";
  part.glow = 1;
  tree.Build({part});
  SceneObject& level = SceneObject::Create("level");
  level.Add<Atmosphere>().palette = &arena;
  SceneObject& stage = SceneObject::Create("stage");
  auto& light = stage.Add<Atmosphere>();
  light.palette = &menu;
  light.backdropTop = light.backdropBottom = Blue;
  auto addTree = [&](const Vector3& at, SceneObject& parent) {
    SceneObject& object = app.Objects().Create("tree", &parent);
    object.GetTransform().SetPosition(at);
    object.GetTransform().SetLocalScale({3, 3, 3});
    object.Add<MeshRenderer>().SetMesh(&tree);
    return at;
  };
  const Vector3 inArena = addTree({0, 0, 0}, level), onStage = addTree({100, 0, 0}, stage);
  Camera& match = AddCamera({0, 0, -10}, LayerMask::Everything, 0);
  Camera& own = AddCamera({0, 0, -10}, LayerMask::Everything, 1);
  own.GetTransform().SetPosition({100, 0, -10});
  own.atmosphere = &light;
  own.clearing = Clearing::Backdrop;
  for (int frames : {1, 20}) {  // by then it is merged with other scenery (static batching)
    for (int i = 0; i < frames; ++i) app.Step(0.02);
    EXPECT_EQ(Seen(own, onStage), ToHex(Green));
    EXPECT_EQ(Seen(own, onStage + Vector3{4, 4, 0}), ToHex(Blue));
  }
  own.SetEnabled(false);
  app.Step(0.02);
  EXPECT_EQ(Seen(match, inArena), ToHex(Red));
}
