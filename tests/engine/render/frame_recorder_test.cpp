#include "engine/render/frame_recorder.h"

#include <gif_lib.h>

#include <filesystem>
#include <thread>

#include "engine/object/app.h"
#include "engine/object/scene_object.h"
#include "engine/render/camera.h"
#include "engine/render/screen.h"

TEST(FrameRecorder, KeepsTheLastSecondsAndWritesThem) {
  App app({.offscreen = true, .width = 160, .height = 90});
  Camera& camera = SceneObject::Create("camera").Add<Camera>();
  camera.clearing = Clearing::Colour;
  FrameRecorder& recorder = camera.GetObject().Add<FrameRecorder>();
  recorder.Record();
  int saved = 0;
  float progress = 0;
  recorder.onProgress = {&recorder, [&](float now) { progress = now; }};
  recorder.onSaved = {&recorder, [&](bool isGood) { saved = isGood ? 1 : -1; }};
  auto run = [&](const Colour& colour, double seconds) {
    camera.clearColour = colour;
    for (int i = 0; i < seconds * 30 + 0.5; ++i) app.Step(1.0 / 30);
  };
  run(Colour::Black, 1);
  EXPECT_NEAR(recorder.Count(), 15, 1);
  run({1, 0, 0, 1}, 1.5);
  run({0, 0, 1, 1}, 1.5);
  recorder.Pause();
  recorder.Keep();
  run(Colour::White, 1);
  ASSERT_EQ(recorder.SavedFrames().size(), 45u);
  EXPECT_EQ(ToHex(recorder.SavedFrames()[5].Whole().At(150, 80)), ToHex(Colour{1, 0, 0, 1}));
  EXPECT_EQ(ToHex(recorder.SavedFrames()[44].Whole().At(150, 80)), ToHex(Colour{0, 0, 1, 1}));

  auto wait = [&] {
    for (saved = 0; !saved; app.Step(0.02)) std::this_thread::sleep_for(std::chrono::milliseconds(2));
    return saved;
  };
  const std::string file = std::filesystem::temp_directory_path() / ("recorder" + std::to_string(getpid()) + ".gif");
  recorder.Save(file);
  EXPECT_EQ(wait(), 1);
  EXPECT_EQ(progress, 1);
  GifFileType* gif = DGifOpenFileName(file.c_str(), nullptr);
  ASSERT_TRUE(gif && DGifSlurp(gif));
  EXPECT_EQ(gif->ImageCount, 45);
  EXPECT_EQ(gif->SWidth, 300);
  const SavedImage& last = gif->SavedImages[44];
  const GifColorType& blue = last.ImageDesc.ColorMap->Colors[last.RasterBits[500]];
  EXPECT_GT(blue.Blue, 240);
  EXPECT_EQ(blue.Red, 0);
  DGifCloseFile(gif, nullptr);
  std::filesystem::remove(file);

  // Narrow windows must not take too much memory.
  app.Part<Screen>().SetResolution(9, 900, false);
  recorder.Record();
  run(Colour::White, 1);
  recorder.Keep();
  ASSERT_FALSE(recorder.SavedFrames().empty());
  EXPECT_EQ(recorder.SavedFrames()[0].Width(), 30);
  EXPECT_EQ(recorder.SavedFrames()[0].Height(), 3000);

  recorder.Save("/nowhere/at/all.gif");
  EXPECT_EQ(wait(), -1);
}
