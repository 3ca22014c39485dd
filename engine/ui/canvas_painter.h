// Batches what a canvas draws into few meshes. A new one begins only for a picture that is too large for the atlas.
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
  // Sets the coordinate system, the opacity and the clipping for the next elements.
  void Enter(const Transform& place, float alpha, const std::vector<const RectTransform*>& clips);
  void Finish();
  bool IsOutdated() const;  // some glyphs were missing, or the atlas has changed
  // Adds the meshes to the list, and returns the next free order.
  int Collect(DrawList& list, const Transform& canvas, int order, int layer);

  struct Quad {
    Vector2 min, max;
    Vector2 uvMin{0, 0}, uvMax{1, 1};
  };
  void AddPicture(Texture* picture, const Quad& quad, const Colour& colour);  // null: a plain rectangle
  // Returns false while some glyphs are not on the atlas. The text is then drawn in a later frame, as a whole.
  bool HasLetters(const std::vector<TextLayout::Letter>& letters);
  // Add all outlines first, since they overlap neighbouring letters.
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
  Batch& BatchFor(Texture* picture);  // null: any batch will do
  void Add(Batch& batch, const Quad& quad, const Colour& colour, Vertex look);
  static constexpr size_t MaxCorners = 16;  // of a rectangle that several areas clip
  static void Write(Batch& batch, std::span<const Corner> corners, const Vertex& look);
  static void Clip(std::vector<Corner>& corners, const Vector3& edge);

  TextureAtlas& _atlas;
  int _version = 0;  // of the atlas; 0: some glyphs are missing
  std::vector<std::unique_ptr<Batch>> _batches;
  size_t _used = 0;
  Matrix4 _toCanvas;
  struct {
    Vector3 origin, right, up;
  } _place;  // of the object, in the canvas's coordinates
  float _alpha = 1;
  std::vector<Vector3> _edges;  // clipping planes: x, y and distance; their positive side is visible
  std::vector<const RectTransform*> _clips;
};
