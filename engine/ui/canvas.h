// Root of screen elements: a plane in front of a camera that fills its view. Everything below its object is drawn
// parent first, then children in the order of siblings. It takes few draw calls, and is prepared again only after a
// change.
//
// Its RectTransform is as large as the view, in units of the reference resolution.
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

  // Effects and world texts seen by the same camera are above a canvas if their `order` is at least the canvas's
  // `order` times this number, otherwise below it: those of order 0 are between canvas 0 and canvas 1.
  static constexpr int OrdersPerCanvas = 10000;

  Ref<Camera> camera;            // null: it keeps its place and size
  float distance = 10;           // from the camera, in metres
  Vector2 reference{1136, 640};  // for wide screens. Upright ones turn it, and show at least its width
  float match = 1;               // 0: the reference's width fills the view, 1: its height; in between, a blend

  void Fit();  // resizes it to the camera's view; done at the beginning of each frame and before drawing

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
  // A visible element with the settings of its parents.
  struct Shown {
    ScreenElement* element;
    std::vector<const RectTransform*> clips;  // it is visible only within all of them
    float alpha;
    bool takesHits;
  };
  const std::vector<Shown>& ShownElements();                         // from the lowest to the topmost
  using Raised = std::vector<std::pair<const SceneObject*, Shown>>;  // OnTop objects, drawn above all others
  void Visit(const SceneObject& object, Shown state, Raised& raised, bool isRaised = false);
  void AddHits(const Vector2& screenPoint, std::vector<SceneObject*>& hits);  // topmost first

  // Neighbouring elements that are drawn together, and prepared again when one of them has changed.
  struct Chunk;
  static constexpr size_t ChunkSize = 128;
  uint64_t StateOf(size_t first, size_t end) const;

  std::vector<Shown> _shown;
  int _shownAt = 0, _drawnAt = 0;  // change counters of Canvases at that time
  std::vector<std::unique_ptr<Chunk>> _chunks;
};
