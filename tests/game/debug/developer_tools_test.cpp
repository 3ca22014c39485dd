/*
 * Uses three debugging tools and checks what they leave behind: bodies and a statistics label in
 * the performance scene, pixels of a drawn graph, and a picture file made from a template. Each
 * test acts on the tool, lets the app run and only then reads the outcome, since none of it is
 * read back in the same frame. The performance fixture loads its scene and lets it run briefly
 * before the test begins, while the graph fixture supplies a main camera.
 */
#include <fstream>
#include <numeric>
#include <set>

#include "engine/content/assets.h"
#include "engine/content/scenes.h"
#include "engine/content/template.h"
#include "engine/object/world.h"
#include "engine/physics/rigid_body.h"
#include "engine/render/camera.h"
#include "engine/render/graphics.h"
#include "engine/ui/label.h"
#include "game/debug/capture_scene_object.h"
#include "game/debug/object_spawner.h"
#include "game/debug/performance_manager.h"
#include "game/debug/texture_graph.h"
#include "tests/support/app_test.h"

namespace {

struct PerformanceScene : AppTest {
  PerformanceScene() {
    app.Part<Scenes>().Load("performance");
    Pass(0.2);
  }
  PerformanceManager& Bench() { return *app.Objects().FindFirst<PerformanceManager>(); }
  size_t Bodies() { return app.Objects().FindAll<RigidBody>().size(); }
  std::string LastLine() {
    const std::string& text = app.Objects().FindNamed("statistics")->Find<Label>()->Text();
    // The text ends with a line break, so the search starts one character before it and finds the
    // break that ends the line above. With a single line there is none, and the text is returned
    // from its start.
    const size_t before = text.rfind('\n', text.size() - 2);
    return text.substr(before == text.npos ? 0 : before + 1);
  }
  App::Scope scope{app};
};

}  // namespace

TEST_F(PerformanceScene, SpawnsBreaksAndRemovesObjects) {
  Bench().SpawnObjects();
  const size_t once = Bodies();
  ASSERT_GT(once, 100u);
  Bench().SpawnObjects();
  EXPECT_EQ(Bodies(), 2 * once);
  // New statistics come about every six seconds, so this wait is needed for a line that counts
  // both batches.
  Pass(6);
  EXPECT_TRUE(LastLine().ends_with("\t\tTotal RB:" + std::to_string(2 * once) + "\n")) << LastLine();
  // The set is sorted, so its first element is the lowest body, and as a multiset it keeps equal
  // heights, which the sum needs.
  const auto heights = [this] {
    std::multiset<float> found;
    for (RigidBody* body : app.Objects().FindAll<RigidBody>()) found.insert(body->Position().y);
    return found;
  };
  const auto sum = [](const std::multiset<float>& all) { return std::accumulate(all.begin(), all.end(), 0.0f); };
  const float whole = sum(heights());
  Bench().BreakAll();
  Pass(5);
  // Broken stacks collapse, so the sum of all heights drops clearly even though no body has been
  // removed.
  EXPECT_LT(sum(heights()), 0.8f * whole);
  EXPECT_GT(*heights().begin(), -0.5f);  // they are on the ground
  Bench().CleanObjects();
  Pass(6);
  EXPECT_EQ(Bodies(), 0u);
  EXPECT_TRUE(LastLine().ends_with("\t\tTotal RB:0\n")) << LastLine();

  Graphics& graphics = app.Part<Graphics>();
  const int quality = graphics.Quality();
  Bench().ToggleQuality();
  EXPECT_EQ(graphics.Quality(), quality + 1);
  Bench().ToggleQuality();
  EXPECT_EQ(graphics.Quality(), quality);
}

TEST_F(PerformanceScene, SevenLinesAreShown) {
  Bench().SpawnObjects();  // the first line was written before
  const auto lines = [this] {
    const std::string& text = app.Objects().FindNamed("statistics")->Find<Label>()->Text();
    return std::count(text.begin(), text.end(), '\n');
  };
  // Objects are spawned right after the first line was written, so a count of 0 marks that line
  // alone.
  const auto knowsTheFirst = [this] {
    return app.Objects().FindNamed("statistics")->Find<Label>()->Text().find("Total RB:0\n") != std::string::npos;
  };
  // With lines about six seconds apart, the seventh comes at 36 s. The eighth, at 42 s, pushes out
  // the first, and the number stays at seven.
  Pass(36.5);
  EXPECT_EQ(lines(), 7);
  EXPECT_TRUE(knowsTheFirst());
  Pass(6);
  EXPECT_EQ(lines(), 7);
  EXPECT_FALSE(knowsTheFirst());
}

struct Graph : AppTest {
  Graph() { SceneObject::Create("camera").Add<Camera>().isMain = true; }
  // The rows, counted from the bottom, in which a column has this colour.
  std::vector<int> Rows(int column, const Colour& colour) {
    // Points are added without a step, so a frame has to pass before the picture is read.
    Step();
    std::vector<int> rows;
    for (int row = 0; row < graph->Drawn().height; ++row) {
      if (graph->Drawn().At(column, row) == colour) rows.push_back(row);
    }
    return rows;
  }
  App::Scope scope{app};
  const Colour red{1, 0, 0, 1}, blue{0, 0, 1, 1};
  TextureGraph* graph = nullptr;
};

TEST_F(Graph, ShowsTheLatestValuesOfEachColour) {
  using Rows_ = std::vector<int>;
  graph = TextureGraph::CreateGraph(11, true, std::array{red, blue});
  graph->AddDataPoint({0, 1, 0, 1}, 5);  // no such series
  graph->AddDataPoint(red, NAN);
  graph->AddDataPoint(red, 0);  // the scale still has no height
  // Neither the unknown colour nor the NaN has used up a column, so the first real value is in
  // column 0.
  EXPECT_EQ(Rows(0, red), Rows_{0});
  graph->AddDataPoint(red, 10);
  graph->AddDataPoint(blue, -10);
  EXPECT_EQ(Rows(1, red), Rows_{10});
  EXPECT_EQ(Rows(0, blue), Rows_{0});
  // The values now span -10 to 10 over 11 rows, so 0 falls on row (0 + 10) / 20 * 10 = 5. Column 7
  // has no points yet, so this is the zero line.
  EXPECT_EQ(Rows(7, Colour::Black), Rows_{5});

  for (int i = 0; i < 20; ++i) graph->AddDataPoint(blue, static_cast<float>(i % 2 ? 10 : -10));
  EXPECT_EQ(Rows(9, blue), Rows_{10});  // the latest
  // Once the graph is full, the latest value stays in column 9 and the last column remains free of
  // points.
  EXPECT_EQ(Rows(10, blue), Rows_{});
  graph->SetFixedMin(0);
  graph->AddDataPoint(blue, -20);
  // Below the fixed minimum of 0 a value is held at the bottom row and does not stretch the scale.
  // The earlier 10 has moved one column to the left and is still at the top.
  EXPECT_EQ(Rows(9, blue), Rows_{0});
  EXPECT_EQ(Rows(8, blue), Rows_{10});
}

// One half of the object is red, the other blue.
TEST(ObjectCapture, FillsASeeThroughPicture) {
  ContentFolder content({{"half.json", R"({ "type": "Model", "parts": [{ "size": [1, 4, 4], "colour": "#FF0000" }] })"},
                         {"flag.json", R"({ "components": [{ "type": "MeshRenderer", "mesh": "half" }], "children": [
      { "name": "blue part", "position": [1, 0, 0], "components": [{ "type": "MeshRenderer", "mesh": "half" }] }] })"}},
                        ContentFolder::Base::Game);
  App app({.content = content.Options().content, .offscreen = true, .width = 64, .height = 64});
  // The process number keeps test runs at the same time from writing to one file.
  const std::string file = testing::TempDir() + "/captured." + std::to_string(getpid()) + ".png";
  const auto taken = [&](const std::string& filter) {
    CaptureSceneObject::Capture(file, *app.Part<Assets>().Load<Template>("flag"), filter);
    // The capture gets two frames to finish before the file is read. After them no root may
    // remain, so the objects made for the picture must be gone.
    app.Step(0.02);
    app.Step(0.02);
    EXPECT_TRUE(app.Objects().AllRoots().empty());
    std::ifstream written(file, std::ios::binary);
    const std::string bytes{std::istreambuf_iterator<char>(written), {}};
    return Picture::Decode(bytes.data(), bytes.size());
  };
  const Picture whole = taken("");
  // The picture has its own size, independent of the app's 64 by 64.
  ASSERT_EQ(whole.width, 1024);
  EXPECT_EQ(whole.At(512, 512).a, 1);
  EXPECT_EQ(whole.At(2, 2).a, 0);
  const auto filled = [](const Picture& picture) {
    int count = 0;
    // The loop starts at 3 and goes by 4 to visit only the alpha bytes, so it counts the fully
    // opaque pixels.
    for (size_t i = 3; i < picture.pixels.size(); i += 4) count += picture.pixels[i] == 255;
    return count;
  };
  // Over a third of the picture has to be filled, so the object must be framed closely whatever
  // its size.
  EXPECT_GT(filled(whole), 1024 * 1024 / 3);
  EXPECT_LT(filled(taken("part")), filled(whole));
  // The filter "part" matches the name of the child and leaves some pixels, while the template's
  // own name leaves none.
  EXPECT_EQ(filled(taken("flag")), 0);
}
