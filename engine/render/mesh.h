// Triangles with colours, in one or more parts that can have materials of their own. Needs no graphics context.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/math/box.h"
#include "engine/math/colour.h"
#include "engine/object/asset.h"

class Log;
class Palette;

struct Vertex {
  Vector3 position;
  Vector3 normal;
  Vector2 uv;
  uint8_t colour[4] = {255, 255, 255, 255};
  uint8_t glow = 0;     // 0 to 255: emission, the part of its colour that needs no light
  uint8_t paint = 255;  // 0 to 255: how much tints and skins colour it
  uint8_t page = 0;     // of the TextureAtlas; 0: the material's _MainTex. On solids: reflectivity, 0 to 255
  uint8_t sway = 0;     // 0 to 255: how far the wind moves it

  void SetColour(const Colour& value);
};

class Mesh : public Asset {
 public:
  struct Part {
    int first = 0, count = 0;  // of the indices
    Box bounds;                // set by the mesh
  };

  // A triangle's front is the side on which Cross(b - a, c - a) points out of it.
  const std::vector<Vertex>& Vertices() const { return _vertices; }
  const std::vector<uint32_t>& Indices() const { return _indices; }
  const std::vector<Part>& Parts() const { return _parts; }
  const Box& Bounds() const { return _bounds; }
  int Version() const { return _version; }             // rises with each change
  void KeepOnlyOnDevice() { _isOnlyOnDevice = true; }  // frees its triangles here once they are uploaded
  bool IsPictured() const { return _isPictured; }      // its texture coordinates are from 0 to 1

  // Without parts, one for all indices.
  void Set(std::vector<Vertex> vertices, std::vector<uint32_t> indices, std::vector<Part> parts = {});

  // Called before drawing with the level's palette, whose version changes with its colours.
  virtual void UsePalette(const Palette*, int /*version*/, Log&) {}
  // Returns the mesh in the colours of this palette, whatever the level's.
  virtual Mesh& In(Palette&, Log&) { return *this; }

 protected:
  void SetBounds(const Box& bounds) { _bounds = bounds; }   // of vertices that will be set later
  void Recolour(int first, int end, const Colour& colour);  // these vertices

 private:
  friend class GpuCache;
  std::vector<Vertex> _vertices;
  std::vector<uint32_t> _indices;
  std::vector<Part> _parts{Part()};
  Box _bounds;
  bool _isPictured = true, _isOnlyOnDevice = false;
  int _version = 1;
  mutable int _slot = -1;
};
