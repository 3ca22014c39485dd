#include "engine/content/read_ahead.h"

#include "engine/content/assets.h"
#include "engine/content/blueprint.h"
#include "engine/render/model.h"
#include "tests/support/content_folder.h"

namespace {

// The files are changed after preloading. Assets must still have their first state.
TEST(ReadAhead, LoadsAFileWithAllItsReferences) {
  ContentFolder folder(
      Files{{"scenes.json", R"({"type": "SceneList", "scenes": ["scenes/yard"]})"},
            {"scenes/yard.json", R"([{"name": "van", "template": "vehicles/van"}, {"name": "no/file"}])"},
            {"vehicles/van.json", R"({"components": [{"type": "MeshRenderer", "mesh": "models/van"}]})"},
            {"models/van.json", R"({"type": "Model", "parts": [{"shape": "Box"}, {"model": "models/door"}]})"},
            {"models/door.json", R"({"type": "Model", "parts": [{"shape": "Box", "colour": "#102030"}]})"}});
  App app(folder.Options());
  ReadAhead& ahead = app.Part<ReadAhead>();
  ahead.Add("scenes");
  int pieces = 0;
  for (; !ahead.IsDone(); ++pieces) ahead.Work(0);
  EXPECT_GE(pieces, 5);  // preloads in small pieces

  for (const char* file : {"scenes/yard.json", "vehicles/van.json", "models/van.json"}) folder.Write(file, "");
  Assets& assets = app.Part<Assets>();
  EXPECT_EQ(assets.LoadScene("scenes/yard").Plan().children.size(), 2u);
  EXPECT_FALSE(assets.Load<Model>("models/van")->Vertices().empty());
}

}  // namespace
