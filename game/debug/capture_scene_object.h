// Renders icons and shop pictures: a single object, as large as fits, on a transparent background. On the command line:
// picture FILE.png --object TEMPLATE
#pragma once

#include <string>

#include "engine/content/template.h"
#include "engine/math/box.h"
#include "engine/object/component.h"
#include "engine/render/render_texture.h"

class Camera;
class Description;

class CaptureSceneObject : public Component {
 public:
  static void Describe(Description& d);
  // The file is written at the end of this frame. Parts whose names contain `filter` are left out.
  static void Capture(const std::string& path, const Template& go, const std::string& filter);

 private:
  void Place(const Template& go, const std::string& filter);
  void Frame(const Box& bounds);
  Routine Save(std::string path);

  static constexpr int Size = 1024;  // pixels
  Ref<Camera> _camera;
  RenderTexture _target{Size, Size};
};
