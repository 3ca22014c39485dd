#include "engine/render/solid.h"

#include <map>

#include "engine/object/app.h"
#include "engine/render/model.h"
#include "engine/render/palette.h"
#include "engine/render/solid_mesh.h"

namespace {

// The volume. Positive only if the surface is closed and all faces look outwards.
float Volume(const Solid& solid) {
  float volume = 0;
  std::map<std::pair<int, int>, int> edges;
  for (const Solid::Face& face : solid.faces) {
    for (size_t i = 0; i < face.size(); ++i) ++edges[{face[i], face[(i + 1) % face.size()]}];
    for (size_t i = 2; i < face.size(); ++i) {
      const Vector3 &a = solid.corners[face[0]], &b = solid.corners[face[i - 1]], &c = solid.corners[face[i]];
      volume += Dot(a, Cross(b, c)) / 6;
    }
  }
  for (auto& [edge, count] : edges) {
    if (count != 1 || edges.count({edge.second, edge.first}) != 1) return -1;  // a hole, or wrong winding
  }
  return volume;
}

}  // namespace

TEST(Solid, IsClosedWithOutwardFaces) {
  struct Case {
    SolidDefinition definition;
    float volume, tolerance;
    Shape shape;
  };
  const Vector3 size{2, 3, 4};
  const Case cases[] = {
      {{Shape::Box, size}, 24, 0.001f, Shape::Box},
      {{.shape = Shape::Box, .size = size, .taper = {0, 0}}, 8, 0.001f, Shape::Prism},   // a pyramid
      {{.shape = Shape::Box, .size = size, .taper = {1, 0}}, 12, 0.001f, Shape::Prism},  // a roof
      {{Shape::Wedge, size}, 12, 0.001f, Shape::Prism},
      {{.shape = Shape::Cylinder, .size = size, .sides = 64}, 6 * Pi, 0.1f, Shape::Prism},
      {{.shape = Shape::Cone, .size = size, .sides = 64}, 2 * Pi, 0.1f, Shape::Prism},
      {{.shape = Shape::Sphere, .size = {2, 2, 2}, .sides = 40}, 4 * Pi / 3, 0.1f, Shape::Sphere},
      {{.shape = Shape::Dome, .size = {2, 1, 2}, .sides = 60}, 2 * Pi / 3, 0.02f, Shape::Prism},
      {{.shape = Shape::Prism, .size = {1, 2, 1}, .outline = {{0, 0}, {1, 0}, {0, 1}}}, 1, 0.001f, Shape::Prism},
      {{.shape = Shape::Prism, .size = {1, 2, 1}, .outline = {{0, 1}, {1, 0}, {0, 0}}}, 1, 0.001f, Shape::Prism},
  };
  for (const Case& one : cases) {
    SCOPED_TRACE(&one - cases);
    Solid solid = Solid::Make(one.definition);
    EXPECT_NEAR(Volume(solid), one.volume, one.tolerance);
    EXPECT_EQ(solid.shape, one.shape);
    solid.Place({1, 2, 3}, Quaternion::FromEuler({20, 30, 40}));
    solid.Scale({-1, 1, 1});
    EXPECT_NEAR(Volume(solid), one.volume, one.tolerance);
  }
  EXPECT_TRUE(Solid::Make({.shape = Shape::Prism, .outline = {{0, 0}, {2, 0}, {0.5f, 0.5f}, {0, 2}}}).corners.empty());
  EXPECT_TRUE(Solid::Make({.size = {1, 0, 1}}).corners.empty());
}

TEST(Solid, KeepsSizeAndPoseInStepWithItsCorners) {
  Solid solid = Solid::Make({Shape::Box, {2, 3, 4}});
  solid.Place({1, 2, 3}, Quaternion::FromEuler({20, 30, 40}));
  solid.Scale({1, 1, -1});
  solid.Place({0, 5, 0}, Quaternion::FromEuler({0, 70, 0}));
  for (const Vector3& corner : solid.corners) {
    const Vector3 own = Inverse(solid.rotation) * (corner - solid.centre);
    EXPECT_NEAR(std::fabs(own.x), 1, 1e-4f);
    EXPECT_NEAR(std::fabs(own.y), 1.5f, 1e-4f);
    EXPECT_NEAR(std::fabs(own.z), 2, 1e-4f);
  }
}

// From high above, bevels would look like a dotted line around the plate.
TEST(SolidMesh, ShadesAPlateLikePaintOnTheGround) {
  SolidMesh plate, box;
  for (const float height : {0.04f, 0.14f}) plate.Add(Solid::Make({.size = {8, height, 8}}), {});
  EXPECT_EQ(plate.indices.size(), 2 * 6u * 6);
  for (const Vertex& vertex : plate.vertices) EXPECT_EQ(vertex.normal, Vector3::Up);
  box.Add(Solid::Make({.size = {8, 0.4f, 8}}), {});
  EXPECT_GT(box.indices.size(), plate.indices.size());
}

TEST(SolidMesh, FacesOfASphereShareTheirVertices) {
  SolidMesh ball;
  ball.Add(Solid::Make({.shape = Shape::Sphere, .sides = 40}), {});
  EXPECT_LT(ball.vertices.size(), ball.indices.size() / 4);
  for (const Vertex& vertex : ball.vertices) {
    EXPECT_GT(Dot(vertex.normal, Normalised(vertex.position)), 0.99f);
  }
  EXPECT_LT(*std::max_element(ball.indices.begin(), ball.indices.end()), ball.vertices.size());
}

TEST(Model, RepeatsAndMirrorsItsParts) {
  ModelPart wheel;
  wheel.position = {1, 0, 2};
  wheel.mirror = ModelPart::Mirror::xz;
  ModelPart fence;
  fence.position = {0, 5, 10};
  fence.count = 4;
  fence.turn = 90;
  fence.collides = false;
  Model inner;
  inner.Build({wheel, fence});
  ModelPart whole;
  whole.model = &inner;
  whole.size = {2, 2, 2};
  whole.position = {100, 0, 0};
  Model model;
  model.Build({whole});

  std::vector<Vector3> centres;
  for (const Solid& solid : model.Solids()) centres.push_back(solid.centre);
  EXPECT_EQ(centres, (std::vector<Vector3>{{102, 0, 4}, {98, 0, 4}, {102, 0, -4}, {98, 0, -4}}));
  EXPECT_NEAR(model.Bounds().Max().x, 100 + 21, 1e-3f);
  EXPECT_NEAR(model.Bounds().Min().z, -21, 1e-3f);
}

TEST(Model, TakesTheColoursOfEachLevel) {
  App app;
  Palette green, red;
  green.Set("door", Colour(0, 1, 0));
  red.Set("door", Colour(1, 0, 0));
  ModelPart wall, door;
  wall.colour = "#0000FF";
  door.colour = "door";
  Model house;
  house.Build({wall, door});
  auto looks = [&](const Palette& palette, int version) {
    house.UsePalette(&palette, version, app.log);
    auto hex = [](const Vertex& vertex) { return vertex.colour[0] << 16 | vertex.colour[1] << 8 | vertex.colour[2]; };
    return std::pair(hex(house.Vertices().front()), hex(house.Vertices().back()));
  };
  EXPECT_EQ(looks(green, 1), std::pair(0x0000FF, 0x00FF00));
  EXPECT_EQ(looks(red, 2), std::pair(0x0000FF, 0xFF0000));
  const int version = house.Version();
  looks(red, 3);
  EXPECT_EQ(house.Version(), version);  // the GPU keeps its copy
}
