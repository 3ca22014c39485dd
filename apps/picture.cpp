// Turns scenes into a picture, without a display:
//
//   picture FILE.png [--size 1280x720] [--look-at X,Y,Z] [--height METRES] [--seconds S] SCENE...
//
// The scenes are loaded side by side and seen through their main camera. --look-at moves it, keeping its angle;
// --height tells how many metres it shows from bottom to top. Ends with 1 when anything in them was wrong or the
// picture is empty.
#include <cstdio>
#include <cstdlib>
#include <set>
#include <string>
#include <vector>

#include "engine/content/scenes.h"
#include "engine/object/app.h"
#include "engine/object/scene_object.h"
#include "engine/render/camera.h"
#include "engine/render/graphics.h"

namespace {

struct Request {
  std::string file;
  int width = 1280, height = 720;
  bool moves = false;
  Vector3 lookAt;
  float metres = 0;  // 0: as the scene says
  float seconds = 0.5f;
  std::vector<std::string> scenes;
};

bool Read(int count, char** words, Request& request) {
  for (int i = 1; i < count; ++i) {
    const std::string word = words[i];
    const bool isOption = word.starts_with("--");
    const char* value = isOption && i + 1 < count ? words[++i] : "";
    if (word == "--size") {
      if (std::sscanf(value, "%dx%d", &request.width, &request.height) != 2) return false;
    } else if (word == "--look-at") {
      Vector3& at = request.lookAt;
      request.moves = std::sscanf(value, "%f,%f,%f", &at.x, &at.y, &at.z) == 3;
      if (!request.moves) return false;
    } else if (word == "--height") {
      request.metres = std::strtof(value, nullptr);
    } else if (word == "--seconds") {
      request.seconds = std::strtof(value, nullptr);
    } else if (isOption) {
      return false;
    } else if (request.file.empty()) {
      request.file = word;
    } else {
      request.scenes.push_back(word);
    }
  }
  return !request.scenes.empty();
}

void Aim(Camera& camera, const Request& request) {
  if (request.metres > 0) camera.size = request.metres / 2;
  Transform& transform = camera.GetTransform();
  if (request.moves) transform.SetPosition(request.lookAt - transform.Forward() * 35);
}

// A picture of a single colour shows nothing.
bool IsEmpty(const Picture& picture) {
  std::set<uint32_t> colours;
  for (size_t i = 0; i + 4 <= picture.pixels.size(); i += 4 * 97) {
    colours.insert(picture.pixels[i] | picture.pixels[i + 1] << 8 | picture.pixels[i + 2] << 16);
  }
  return colours.size() < 50;
}

}  // namespace

int main(int count, char** words) {
  Request request;
  if (!Read(count, words, request)) {
    std::fputs("picture FILE.png [--size WxH] [--look-at X,Y,Z] [--height METRES] [--seconds S] SCENE...\n", stderr);
    return 2;
  }
  App app({.offscreen = true, .width = request.width, .height = request.height});
  Graphics& graphics = app.Part<Graphics>();
  for (auto& scene : request.scenes) app.Part<Scenes>().Load(scene);
  for (int i = 0; i < 10 && !graphics.MainCamera(); ++i) app.Step(0);  // until the scenes stand
  if (Camera* camera = graphics.MainCamera()) Aim(*camera, request);
  do {
    app.Step(1.0 / 60);
  } while (app.clock.Now() < request.seconds);
  const Picture picture = graphics.ReadFrame();
  const bool isGood = app.log.Unexpected().empty() && !IsEmpty(picture) && picture.SavePng(request.file);
  if (!isGood) std::fputs("picture: the picture is empty, or something was wrong with the scenes\n", stderr);
  return isGood ? 0 : 1;
}
