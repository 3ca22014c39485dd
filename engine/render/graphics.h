// Draws all that the objects of one App show, once in each frame. A part of the App.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/math/matrix.h"
#include "engine/object/event.h"
#include "engine/object/ref.h"
#include "engine/render/shader_parameters.h"
#include "engine/render/texture.h"

class App;
class Atmosphere;
class Camera;
class Material;
class Mesh;
class RenderTexture;
class Renderer;
class SceneObject;
class Screen;
struct Light;
struct View;

class Graphics {
 public:
  explicit Graphics(App& app);
  ~Graphics();

  // The first enabled camera marked as main; there may be none.
  Camera* MainCamera() const;
  // The enabled ones by depth, then creation.
  std::vector<Camera*> Cameras() const;

  // Global values: they count where neither the renderer nor its material has one of that name.
  template <class T>
  void SetGlobal(ValueId id, const T& value) {
    _globals.Set(id, value);
  }

  // Drawn in this frame by every camera that sees the layer, then forgotten. Calls that come after the late-frame calls
  // count for the next frame.
  void DrawMesh(Mesh& mesh, int part, Material* material, const Matrix4& matrix, int layer,
                const ShaderParameters& values = {});
  // Over everything, in pixels of the drawing area.
  void DrawOnScreen(Mesh& mesh, Material* material, const Matrix4& matrix, const ShaderParameters& values = {});

  // Lines for developers: nothing is kept or drawn unless the switch is on. 0 seconds: in this frame alone.
  void SetDebugLines(bool on);
  void DrawLine(const Vector3& from, const Vector3& to, const Colour& colour, double seconds = 0);

  // Off: frames pass without being drawn, for who wants to see only some of them. Textures are drawn all the same.
  void SetDrawing(bool on) { _draws = on; }
  // The last frame, as large as it is or made smaller. Empty in Apps that do not draw.
  Picture ReadFrame(int width = 0, int height = 0);
  // The frame that is made now, if it is drawn. It comes some frames later, so that nobody waits for the device.
  void ReadLater(int width, int height, Callback<const Picture&> onRead);
  Picture Read(const RenderTexture& target);  // what a camera has drawn into it

  // 1: all that makes the picture beautiful. 0: for weak devices, without shade where solids meet; shadows are those
  // that _BakedShadowMap and _BlobShadowMap lay on the ground.
  void SetQuality(int level) { _quality = level; }
  int Quality() const { return _quality; }
  // Without them all looks broken: they are the last thing to be given up.
  void SetSmoothEdges(bool on) { _hasSmoothEdges = on; }
  bool HasSmoothEdges() const { return _hasSmoothEdges; }
  int MaxTextureSize();  // pixels on a side; 0 in Apps that do not draw
  struct Statistics {
    int drawCalls = 0, instances = 0, triangles = 0;
    double ownSeconds = 0, driverSeconds = 0;  // choosing and sorting; handing it over to the graphics driver
    double passedSeconds = 0;                  // by the clock on the wall, with all waiting for the device
  };
  const Statistics& LastFrame() const { return _statistics; }

 private:
  friend class Atmosphere;
  friend class Camera;
  friend class Renderer;
  struct Queue;

  void DrawFrame();
  void Reserve(Atmosphere& atmosphere);  // for cameras that name it
  const Atmosphere* Level() const;       // what all other cameras see in
  Atmosphere* AtmosphereAbove(const SceneObject& object) const;
  void Collect();
  void CollectLines();
  void Submit(bool showsFrame);
  void ServeReaders();
  Light LightOf(const Atmosphere& atmosphere) const;
  View ScreenView() const;

  App& _app;
  Screen& _screen;
  ShaderParameters _globals;
  std::vector<Renderer*> _renderers;
  std::vector<Camera*> _cameras;
  std::vector<Atmosphere*> _atmospheres;    // the last one that no camera names is in force
  std::vector<Ref<Atmosphere>> _ofCameras;  // enabled or not
  int _atmosphereChanges = 0;               // of the level's
  bool _draws = true, _hasShown = false;
  int _quality = 1;
  bool _hasSmoothEdges = true;
  std::unique_ptr<Queue> _queue;
  Statistics _statistics;
};
