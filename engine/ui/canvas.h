// The root of screen elements: a plane in front of a camera, as large as what it sees there. All that lies below its
// object is drawn parent first, then children in the order of siblings; in few calls, and prepared only when something
// has changed.
//
// Its RectTransform is as large as the view. One unit of it is one of the reference resolution.
#pragma once

#include <memory>

#include "engine/math/vector.h"
#include "engine/render/renderer.h"

class Camera;
class CanvasPainter;
class RectTransform;
class ScreenElement;

class Canvas : public Renderer {
 public:
  static void Describe(Description& d);
  Canvas();
  ~Canvas() override;

  // Effects and world texts that the same camera sees lie above a canvas when their `order` is at least that of the
  // canvas times this number, else below it: those of order 0 are seen between canvas 0 and canvas 1.
  static constexpr int OrdersPerCanvas = 10000;

  Ref<Camera> camera;            // none: it stays where it is, as large as it is
  float distance = 10;           // from the camera, in metres
  Vector2 reference{1136, 640};  // of a wide screen; one held upright has it turned, and is at least as wide
  float match = 1;               // 0: the reference's width fills the view, 1: its height does; between them, a mixture

  void Fit();  // to what the camera sees now; done at the beginning of each frame and before drawing

  Box Bounds() const override;
  void OnCreate() override { Fit(); }
  void OnEnable() override;
  void OnDisable() override;
  void OnFrame() override { ShownElements(); }
  void OnLateFrame() override { ShownElements(); }

 protected:
  void Collect(DrawList& list) override;

 private:
  friend class Canvases;
  // An element that can be seen, with what its parents make of it.
  struct Shown {
    ScreenElement* element;
    std::vector<const RectTransform*> clips;  // it is seen only within all of them
    float alpha;
    bool takesHits;
  };
  const std::vector<Shown>& ShownElements();                         // from the lowest to the topmost
  using Raised = std::vector<std::pair<const SceneObject*, Shown>>;  // what is to be seen above all others
  void Visit(const SceneObject& object, Shown state, Raised& raised, bool isRaised = false);
  void AddHits(const Vector2& screenPoint, std::vector<SceneObject*>& hits);  // topmost first

  // Some neighbouring elements that are drawn together, and prepared anew when one of them has changed.
  struct Chunk;
  static constexpr size_t ChunkSize = 128;
  uint64_t StateOf(size_t first, size_t end) const;

  std::vector<Shown> _shown;
  int _shownAt = 0, _drawnAt = 0;  // the number of changes known then
  std::vector<std::unique_ptr<Chunk>> _chunks;
};
