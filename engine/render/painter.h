// Draws prepared frames into an image: shadows, then for each view its backdrop, solids and see-through things. Needs a
// current graphics context for as long as it lives.
#pragma once

#include "engine/render/batches.h"
#include "engine/render/gpu_store.h"
#include "engine/render/shaders.h"
#include "engine/render/texture.h"

struct View {
  Vector3 position;
  Quaternion rotation;
  Matrix4 view, projection;
  bool hasPerspective = false;
  float halfWidth = 1, halfHeight = 1;  // of what is seen; with perspective, at a distance of 1
  float near = 0, far = 1;
  uint32_t mask = 0xffffffff;
  bool clears = true, hasBackdrop = false;  // a backdrop clears too
  Colour clearColour;
};

struct SunView;

struct Light {
  Vector3 toSun = Vector3::Up;
  Colour sun, sky, bounce;
  Colour backdropTop, backdropBottom;
  float hazeTop = 0, hazeBottom = -1;
  Vector4 time;
};

class Painter {
 public:
  Painter(Log& log, Sheet& sheet) : _shaders(log), _sheet(sheet) {}
  ~Painter();

  GpuStore& Store() { return _store; }
  void Begin(int width, int height);
  void Paint(const PreparedFrame& frame, const View& view, const Light& light);
  void Finish();  // the image is complete

  // Scales the image to the current window.
  void ShowIn(int width, int height);
  Picture Read() const;

  // Since the last Begin.
  int drawCalls = 0, instances = 0, triangles = 0;
  double choosingSeconds = 0;

 private:
  struct Target {
    unsigned frame = 0, colour = 0, depth = 0;
  };
  void MakeTargets(int width, int height);
  void DropTargets();
  void SetView(const View& view, const Light& light, const SunView& sun);
  void DrawShadows();
  void DrawOcclusion();
  void DrawWhole(Program program);
  void Upload(const BatchList& list);
  enum class Pass { Colour, Depth, Shadow };
  void Draw(const BatchList& list, Pass pass);
  void SetMode(Shader shader);

  Shaders _shaders;
  Sheet& _sheet;
  GpuStore _store;
  int _width = 0, _height = 0;
  Target _picture;               // multisampled
  Target _finished;              // one sample a pixel
  Target _half, _open, _smooth;  // normals and depth, occlusion, blurred occlusion: half as fine
  Target _shadow;
  unsigned _instances = 0, _viewBuffer = 0, _empty = 0;
  BatchList _solids, _seeThrough, _casters;
};
