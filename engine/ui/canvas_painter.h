// What a canvas draws, gathered into few meshes: a new one begins only where a picture is too large for the atlas.
#pragma once

#include <memory>
#include <span>
#include <vector>

#include "engine/math/colour.h"
#include "engine/math/matrix.h"
#include "engine/render/font.h"
#include "engine/render/material.h"
#include "engine/render/mesh.h"

class App;
class DrawList;
class RectTransform;
class Transform;

class CanvasPainter {
 public:
  explicit CanvasPainter(App& app);

  void Begin(const Transform& canvas);
  // What follows is drawn in the coordinates of that object, as far as it lies in all these rectangles.
  void Enter(const Transform& place, float alpha, const std::vector<const RectTransform*>& clips);
  void Finish();
  bool IsOutdated() const;  // some texts are missing yet, or the atlas has changed
  // Answers the order of what comes next.
  int Collect(DrawList& list, const Transform& canvas, int order, int layer);

  struct Quad {
    Vector2 min, max;
    Vector2 uvMin{0, 0}, uvMax{1, 1};
  };
  void AddPicture(Texture* picture, const Quad& quad, const Colour& colour);  // none: a plain rectangle
  // False while some of them are not drawn yet: the text comes whole, with one of the next frames.
  bool HasLetters(const std::vector<TextLayout::Letter>& letters);
  // Outlines first: they reach over their neighbours.
  void AddLetter(Glyph& glyph, const Vector2& min, const Vector2& max, const Colour& colour, bool isOutline);

 private:
  struct Corner {
    Vector3 position;
    Vector2 uv;
  };
  struct Batch {
    Mesh mesh;
    Material material;
    Ref<Texture> picture;
    std::vector<Vertex> vertices;
    std::vector<uint32_t> indices;
  };
  Batch& BatchFor(Texture* picture);  // none: any will do
  void Add(Batch& batch, const Quad& quad, const Colour& colour, Vertex look);
  static constexpr size_t MaxCorners = 16;  // of a rectangle that several areas cut
  static void Write(Batch& batch, std::span<const Corner> corners, const Vertex& look);
  static void Clip(std::vector<Corner>& corners, const Vector3& edge);

  TextureAtlas& _atlas;
  int _version = 0;  // of the atlas; 0: some texts are missing
  std::vector<std::unique_ptr<Batch>> _batches;
  size_t _used = 0;
  Matrix4 _toCanvas;
  struct {
    Vector3 origin, right, up;
  } _place;  // of the object, in the canvas's coordinates
  float _alpha = 1;
  std::vector<Vector3> _edges;  // x, y and distance: what lies on their positive side is seen
  std::vector<const RectTransform*> _clips;
};
