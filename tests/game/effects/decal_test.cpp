#include "engine/object/app.h"
#include "engine/object/scene_object.h"
#include "engine/render/renderer.h"
#include "game/effects/decal_collider.h"
#include "game/effects/dynamic_decal.h"

namespace {

using TriAABBOverlap::Triangle;

// Two triangles of a square that faces -z.
void SetSquare(Mesh& mesh, float from, float to) {
  std::vector<Vertex> corners(4);
  for (int i = 0; i < 4; ++i) corners[i].position = {i & 1 ? to : from, i & 2 ? to : from, 0};
  mesh.Set(corners, {0, 2, 1, 1, 2, 3});
}

struct Decals : testing::Test {
  App app;
  SceneObject& wall = SceneObject::Create("wall");
  Mesh square;
  SceneObject& object = SceneObject::Create("decal");
  MeshRenderer& shown = object.Add<MeshRenderer>();
  DynamicDecal& decal = object.Add<DynamicDecal>();

  Decals() { wall.Add<MeshRenderer>().SetMesh(&square); }
  void Build() {
    decal.ResetBuffers();
    decal.BuildDecalForObject(&wall);
    decal.UpdateMesh();
  }
};

}  // namespace

TEST_F(Decals, AreCutOffAtTheirBox) {
  const struct {
    float from, to;
    int triangles;
  } cases[] = {{-0.4f, 0.4f, 2}, {-3, 3, 4}, {1, 2, 0}};
  for (const auto& one : cases) {
    SetSquare(square, one.from, one.to);
    Build();
    EXPECT_EQ(decal.IndexCount(), 3 * one.triangles) << one.from;
  }
  SetSquare(square, -3, 3);
  Build();
  for (const Vertex& vertex : shown.GetMesh()->Vertices()) {
    EXPECT_LE(std::fabs(vertex.position.x), 0.5001f);
    EXPECT_NEAR(vertex.uv.x, vertex.position.x + 0.5f, 1e-5f);
  }
  decal.Push(0.25f, decal.VertexCount());
  decal.UpdateMesh();
  EXPECT_NEAR(shown.GetMesh()->Vertices()[0].position.z, -0.25f, 1e-5f);

  // Surfaces that face away are left out, and so are hidden objects.
  wall.GetTransform().SetEulerAngles({0, 180, 0});
  Build();
  EXPECT_EQ(decal.IndexCount(), 0);
  wall.GetTransform().SetEulerAngles({0, 60, 0});
  decal.maxAngle = 50;
  Build();
  EXPECT_EQ(decal.IndexCount(), 0);
  decal.maxAngle = 70;
  Build();
  EXPECT_GT(decal.IndexCount(), 0);
  wall.Find<MeshRenderer>()->SetEnabled(false);
  Build();
  EXPECT_EQ(decal.IndexCount(), 0);
}

// The whole way from the level's meshes to the decal.
TEST_F(Decals, AreMadeFromTheGridOfTheirLevel) {
  SetSquare(square, -3, 3);
  wall.Add<DecalCollider>();
  object.SetActive(false);
  object.SetActive(true);  // finds the grid when it is enabled
  for (int i = 0; i < 12; ++i) app.Step(0.02);
  EXPECT_EQ(decal.IndexCount(), 3 * 4);
  EXPECT_NEAR(shown.GetMesh()->Vertices()[0].position.z, -decal.pushDistance, 1e-5f);
}

TEST(TriangleBox, FindsWhatTouches) {
  const Box box{{1, 1, 1}, {1, 1, 1}};
  const Vector3 up = Vector3::Up;
  const struct {
    const char* name;
    Triangle triangle;
    bool meets;
  } cases[] = {{"in a face", {{0.5f, 2, 0.5f}, {1, 2, 0.5f}, {1, 2, 1}, up}, true},
               {"just outside a face", {{0.5f, 2.001f, 0.5f}, {1, 2.001f, 0.5f}, {1, 2.001f, 1}, up}, false},
               {"cuts through with no corner inside", {{-9, 1, -9}, {9, 1, -9}, {0, 1, 20}, up}, true},
               {"beside an edge", {{3.2f, 0, 1}, {1, 0, 3.6f}, {4, 0, 4}, up}, false},
               {"beside a corner, by its plane alone",
                {{3.6f, 0, 0}, {0, 3.6f, 0}, {0, 0, -9}, Normalised(Vector3{1, 1, -0.4f})},
                true}};
  for (const auto& one : cases) EXPECT_EQ(TriAABBOverlap::Check(box, one.triangle), one.meets) << one.name;
}

TEST(DecalCollider, SortsTrianglesIntoCells) {
  App app;
  DecalCollider& grid = SceneObject::Create("grid").Add<DecalCollider>();
  DecalMeshInfo info;
  grid.decalMeshInfo = info;
  const Vector3 up = Vector3::Up;
  // One triangle in the first cell, and one across two cells near the centre.
  TriAABBOverlap::BoundHierarchy group{grid.bounds, {}, {}};
  group.subBounds = {{{}, {}, {{-24, -24, -24}, {-23, -24, -24}, {-24, -24, -23}, up}},
                     {{}, {}, {{-1, 3, 3}, {1, 3, 3}, {0, 3, 4}, up}}};
  grid.GenerateVoxelData({{}, {group}, {}});
  ASSERT_EQ(info.MeshBuckets().size(), 512u);
  EXPECT_EQ(info.MeshBuckets()[0].triangles, (std::vector{0, 1, 2}));
  EXPECT_EQ(grid.ReturnBucket(Vector3{-24, -24, -24}), &info.MeshBuckets()[0]);
  EXPECT_EQ(grid.ReturnBucket(Vector3{-1, 3, 3})->vertices.size(), 3u);
  EXPECT_EQ(grid.ReturnBucket(Vector3{1, 3, 3})->vertices.size(), 3u);
  EXPECT_EQ(grid.ReturnBucket(Vector3{99, 0, 0}), nullptr);

  EXPECT_EQ(grid.ReturnBucket(Box{{-22, -22, -22}, {1, 1, 1}}).size(), 1u);
  EXPECT_EQ(grid.ReturnBucket(Box{{}, {100, 100, 100}}).size(), 512u);
  EXPECT_EQ(grid.ReturnBucket(Box{{40, 0, 0}, {1, 1, 1}}).size(), 0u);
}
