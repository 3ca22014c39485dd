// Letters and small pictures of one App, collected on large pages that every draw call has at hand: texts and images of
// a whole screen are drawn in one go, whatever they show. A part of the App; needs no graphics context.
//
// A mesh for the material of TextureAtlas::Look has the texture coordinates and the number of the page in its vertices.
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
  // Places hold as long as this number stays the same.
  int Version() const { return _version; }
  // Letters placed since that version are there: a picture that changes moves none of them.
  int FirstVersionOfLetters() const { return _lettersSince; }

  // None for pictures larger than this, either way: they are shown as a material's _MainTex, on page 0.
  static constexpr int MaxPictureSize = 512;
  Place PlaceOf(const Texture& picture);
  Place White() { return PlaceOf(_white); }

  // Distances from the outline of a letter. So many new ones in a frame are enough: the others come in the next ones,
  // so that a screen full of new signs does not stop the game.
  static constexpr int LettersPerFrame = 24;
  bool TakesLetters() const { return _newLetters < LettersPerFrame && !_isFull; }
  Place AddLetter(const DistanceField& letter);

  Material& Look() { return _look; }

 private:
  friend class GpuCache;
  static constexpr int PageSize = 1024;
  static constexpr int FirstLetterPage = 128;  // pages of pictures have lower numbers
  static constexpr int Gap = 4;  // pixels between neighbours, which show themselves in coarser copies of the page
  // Rows of things of about one height.
  struct Shelf {
    int page, y, height, x;
  };
  struct Piece {
    int page, x, y, width, height;
    std::vector<uint8_t> pixels;
  };
  struct Pages {
    int bytes, maxCount;  // of a pixel; pages
    int count = 0;
    std::vector<Shelf> shelves;
    std::vector<Piece> pending;  // until the graphics device has them
    Place Add(int width, int height, const uint8_t* pixels, int firstPage);
    Shelf* FindShelf(int width, int height);
  };
  struct Known {
    Ref<const Texture> picture;
    int version;
    Place place;  // none for those that change: they would soon fill the atlas
  };
  void BeginFrame();

  Pages _letters{1, 16}, _pictures{4, 8};
  std::unordered_map<const Texture*, Known> _known;
  Texture _white;
  Material _look;
  int _version = 1, _lettersSince = 1, _newLetters = 0;
  bool _isFull = false;  // begins anew with the next frame
};
