// Reads every file of the content and makes one copy of every template and scene, without running any game code. Each
// error line fails the test.
#include <algorithm>
#include <set>

#include "engine/content/assets.h"
#include "engine/content/blueprint.h"
#include "engine/content/scenes.h"
#include "engine/content/template.h"
#include "engine/object/app.h"
#include "engine/object/world.h"

TEST(Content, HasNoUnknownNameAndNoBrokenReference) {
  App app;
  Assets& assets = app.Part<Assets>();
  World& world = app.Objects();
  Ref<SceneList> list = assets.Load<SceneList>(SceneList::ContentPath);
  ASSERT_TRUE(list) << "run the tests from the repository's root";

  std::set<std::string> names;
  for (const std::string& path : assets.List()) {
    if (std::find(list->scenes.begin(), list->scenes.end(), path) != list->scenes.end()) continue;
    Ref<Asset> asset = assets.Load<Asset>(path);
    EXPECT_TRUE(asset) << path;
    auto* loaded = dynamic_cast<Template*>(asset.Get());
    if (!loaded) continue;
    EXPECT_TRUE(names.insert(asset->Name()).second) << "two templates are called " << asset->Name();
    loaded->GetBlueprint().Build(world, nullptr, nullptr);
  }
  for (const std::string& path : list->scenes) {
    assets.ReadScene(path)->BuildScene(world, world.AddScene(path, path, 0));
  }
}
