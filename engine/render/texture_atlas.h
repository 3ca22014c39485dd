// Texture atlas for the glyphs and small pictures of one App, so that all texts and images of a screen take one draw
// call. A part of the App; needs no graphics context.
//
// Meshes for the material TextureAtlas::Look have the texture coordinates and the page in their vertices.
#pragma once

#include <cstdint>
#include <unordered_map>
#include <vector>

#include "engine/render/material.h"
#include "engine/render/texture.h"

class App;
struct DistanceField;

class TextureAtlas {
 public:
  explicit TextureAtlas(App& app);

  struct Place {
    Vector2 min, max;  // texture coordinates
    uint8_t page = 0;  // 0: it is not on the atlas
    explicit operator bool() const { return page != 0; }
  };
  // Places are valid as long as this number stays the same.
  int Version() const { return _version; }
  // Letters placed since this version are still valid: a changed picture moves no letters.
  int FirstVersionOfLetters() const { return _lettersSince; }

  // Larger pictures, either way, have no place: they are drawn as a material's _MainTex, on page 0.
  static constexpr int MaxPictureSize = 512;
  Place PlaceOf(const Texture& picture);
  Place White() { return PlaceOf(_white); }

  // Limits the new letters per frame, or a screen full of new characters would cause a hitch.
  static constexpr int LettersPerFrame = 24;
  bool TakesLetters() const { return _newLetters < LettersPerFrame && !_isFull; }
  Place AddLetter(const DistanceField& letter);

  Material& Look() { return _look; }

 private:
  friend class GpuCache;
  static constexpr int PageSize = 1024;
  static constexpr int FirstLetterPage = 128;  // pages of pictures have lower numbers
  static constexpr int Gap = 4;                // pixels around each piece, or neighbours would bleed into its mipmaps
  // A row of pieces of about the same height (shelf packing).
  struct Shelf {
    int page, y, height, x;
  };
  struct Piece {
    int page, x, y, width, height;
    std::vector<uint8_t> pixels;
  };
  struct Pages {
    int bytes, maxCount;  // per pixel; of pages
    int count = 0;
    std::vector<Shelf> shelves;
    std::vector<Piece> pending;  // not uploaded yet
    Place Add(int width, int height, const uint8_t* pixels, int firstPage);
    Shelf* FindShelf(int width, int height);
  };
  struct Known {
    Ref<const Texture> picture;
    int version;
    Place place;  // empty for pictures that change: they would soon fill the atlas
  };
  void BeginFrame();

  Pages _letters{1, 16}, _pictures{4, 8};
  std::unordered_map<const Texture*, Known> _known;
  Texture _white;
  Material _look;
  int _version = 1, _lettersSince = 1, _newLetters = 0;
  bool _isFull = false;  // cleared at the beginning of the next frame
};
