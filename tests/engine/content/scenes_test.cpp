#include "engine/content/scenes.h"

#include "engine/object/describe.h"
#include "engine/object/world.h"
#include "tests/support/content_folder.h"

namespace {

PerApp<std::string> story;

// Records in its start call which others it finds.
class Guest : public Component {
 public:
  static void Describe(Description& d) { d.Field("_host", &Guest::host); }
  void OnStart() override {
    *story += GetObject().Name() + " finds";
    for (Guest* guest : GetApp().Objects().FindAll<Guest>()) *story += " " + guest->GetObject().Name();
    *story += "; ";
  }
  void OnDestroy() override { *story += GetObject().Name() + " leaves; "; }
  Routine Leave() {
    co_await NextFrame();
    const bool leaves = GetApp().Part<Scenes>().Unload(GetObject().GetScene()->name);
    *story += leaves ? "still here; " : "refused; ";
  }
  Ref<Guest> host;
};

const Files town = {
    {"scenes.json", R"({"type": "SceneList", "scenes": ["scenes/house", "scenes/yard", "scenes/broken"]})"},
    {"scenes/house.json", R"([{"name": "Ann", "components": [{"type": "Guest", "_host": "room/Bob"}]},
                              {"name": "room", "children": [{"name": "Bob", "components": [{"type": "Guest"}]}]}])"},
    {"scenes/yard.json", R"([{"name": "Cat", "components": [{"type": "Guest", "_host": "#dog"}]},
                             {"name": "Dog", "id": "dog", "components": [{"type": "Guest"}]}])"}};

TEST(Scenes, RequestedTogetherStartTogether) {
  ContentFolder folder(town);
  App app(folder.Options());
  Scenes& scenes = app.Part<Scenes>();
  const auto& all = app.Objects().Scenes();
  app.Step(0.02);
  EXPECT_TRUE(scenes.Load("yard"));
  EXPECT_TRUE(scenes.Load("house"));
  EXPECT_FALSE(scenes.Load("House"));
  EXPECT_TRUE(app.log.Expect(Log::Level::Error, "there is no scene \"House\""));
  ASSERT_EQ(all.size(), 2u);
  EXPECT_FALSE(all[0]->isLoaded);
  app.Step(0.02);

  EXPECT_TRUE(all[0]->isLoaded && all[1]->isLoaded);
  EXPECT_EQ(all[0]->path, "scenes/yard");
  EXPECT_EQ(all[0]->number, 1);
  EXPECT_EQ(*story,
            "Cat finds Cat Dog Ann Bob; Dog finds Cat Dog Ann Bob; Ann finds Cat Dog Ann Bob; Bob finds Cat Dog Ann "
            "Bob; ");
  EXPECT_EQ(app.Objects().FindNamed("Ann")->Find<Guest>()->host, app.Objects().FindNamed("Bob")->Find<Guest>());
  EXPECT_EQ(app.Objects().FindNamed("Cat")->Find<Guest>()->host, app.Objects().FindNamed("Dog")->Find<Guest>());
}

TEST(Scenes, MayWaitForTheirActivation) {
  ContentFolder folder(town);
  App app(folder.Options());
  Scenes& scenes = app.Part<Scenes>();
  auto yard = scenes.LoadPending("yard");
  EXPECT_EQ(yard->Progress(), 0);
  for (int i = 0; i < 3; ++i) app.Step(0.02);
  EXPECT_EQ(yard->Progress(), 0.9f);
  EXPECT_EQ(app.Objects().FindNamed("Cat"), nullptr);
  yard->Activate();
  EXPECT_FALSE(yard->IsDone());
  app.Step(0.02);
  EXPECT_TRUE(yard->IsDone());
  EXPECT_NE(app.Objects().FindNamed("Cat"), nullptr);
}

TEST(Scenes, LetTheUnloadingRoutineReachItsNextWait) {
  ContentFolder folder(town);
  App app(folder.Options());
  Scenes& scenes = app.Part<Scenes>();
  scenes.Load("yard");
  scenes.Load("house");
  app.Step(0.02);
  *story = "";
  auto& cat = *app.Objects().FindNamed("Cat")->Find<Guest>();
  auto& ann = *app.Objects().FindNamed("Ann")->Find<Guest>();
  cat.Start(cat.Leave());
  ann.Start(ann.Leave());
  app.At(Phase::Drawing, [] { *story += "a picture"; });  // must not show both the old and the new level
  app.Step(0.02);
  EXPECT_EQ(*story, "still here; refused; Dog leaves; Cat leaves; a picture");
  EXPECT_EQ(app.Objects().Scenes().size(), 1u);
  EXPECT_FALSE(scenes.Unload("yard"));

  scenes.UnloadNow(0);
  EXPECT_EQ(app.Objects().Scenes().size(), 0u);
  EXPECT_EQ(app.Objects().FindNamed("Ann"), nullptr);
}

// Code that waits for a scene would otherwise wait forever.
TEST(Scenes, AreEmptyWhenTheyCannotBeRead) {
  ContentFolder folder(town);
  App app(folder.Options());
  app.Part<Scenes>().Load("broken");
  app.Step(0.02);
  EXPECT_TRUE(app.Objects().Scenes()[0]->isLoaded);
  EXPECT_TRUE(app.log.Expect(Log::Level::Error, "scenes/broken.json: does not exist"));
}

}  // namespace

REGISTER_TYPE(Guest)
