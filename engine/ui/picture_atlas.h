// Small pictures side by side in a large one, so that elements with different ones are drawn together. A part of the
// App.
#pragma once

#include <memory>
#include <unordered_map>
#include <vector>

#include "engine/math/vector.h"
#include "engine/object/ref.h"
#include "engine/render/texture.h"

class App;

class PictureAtlas {
 public:
  explicit PictureAtlas(App&);

  struct Place {
    Texture* texture;
    Vector2 min, size;  // in it, as parts of it
  };
  Place Find(Texture* picture);  // none: plain white. Large ones stay by themselves

 private:
  static constexpr int PageSize = 2048, Largest = 512, Margin = 4;
  struct Entry {
    Ref<Texture> picture;
    int version;
    Place place;
  };
  Place Add(const Picture& picture);

  std::unordered_map<const Texture*, Entry> _entries;
  std::vector<std::unique_ptr<Texture>> _pages;  // the last one is being filled, in rows from below
  int _x = 0, _y = 0, _rowHeight = 0;
  Place _white;
};
