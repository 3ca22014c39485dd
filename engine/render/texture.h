// A picture in memory that materials can use. Needs no graphics context.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/math/colour.h"
#include "engine/object/asset.h"

class Description;

// Pixels of four bytes (red, green, blue, opacity), rows from the bottom up.
struct Picture {
  int width = 0, height = 0;
  std::vector<uint8_t> pixels;

  Colour At(int x, int y) const;                                 // transparent outside the picture
  Picture Part(int left, int bottom, int wide, int high) const;  // must lie within the picture
  void Draw(const Picture& other, int left, int bottom);         // blends it over this picture, clipped to it
  bool SavePng(const std::string& file) const;
  // Empty if the bytes are no picture, or one larger than 8192 pixels either way.
  static Picture Decode(const void* bytes, size_t size);
};

class Texture : public Asset {
 public:
  static void Describe(Description& d);
  void OnLoaded() override;

  int Width() const { return _picture.width; }
  int Height() const { return _picture.height; }
  const Picture& Pixels() const;
  void MakeReady() override { Pixels(); }
  void SetPixels(Picture picture);
  int Version() const { return _version; }  // rises with each change

  bool repeats = true;  // otherwise clamped to its edges
  bool smooth = true;   // filtered; otherwise single pixels stay visible

 protected:
  // For generated textures: sets the size only. Paint makes the pixels when they are first needed.
  void SetSize(int width, int height);
  virtual std::vector<uint8_t> Paint() const { return {}; }

  bool isTarget = false;  // cameras draw into it

 private:
  friend class GpuCache;
  friend class TextureAtlas;
  void ForgetPainted() const;  // frees pixels that Paint can make again
  std::string _file;           // PNG or JPEG, relative to the content folder
  mutable Picture _picture;
  mutable bool _isPainted = false;
  int _version = 1;
  mutable int _slot = -1;
};
