// Boxes that are looked through from the first to the last, four at once: sooner done than a search in a tree for a
// hundred of them, and nothing to keep in order when they move.
#pragma once

#include <bit>
#include <limits>
#include <vector>

#include "engine/math/box.h"
#include "engine/math/four.h"

template <class T>
class BoxList {
 public:
  static constexpr int Nowhere = -1;

  // Gives the item a place when it has none; else its box changes.
  void Put(int& place, const Box& box, T* item) {
    if (place == Nowhere) place = FreePlace();
    _items[place] = item;
    Set(place, box.Min(), box.Max());
  }
  void Remove(int& place) {
    if (place == Nowhere) return;
    Set(place, Beyond, -Beyond);
    _items[place] = nullptr;
    _free.push_back(place);
    place = Nowhere;
  }
  void Clear() {
    _boxes.clear();
    _items.clear();
    _free.clear();
  }

  bool IsEmpty() const { return _free.size() == _items.size(); }

  // For each whose box touches this one. The call must not change the list.
  template <class F>
  void ForEach(const Box& box, F call) const {
    const Vector3 min = box.Min(), max = box.Max();
    for (size_t i = 0; i < _boxes.size(); ++i) {
      const Boxes& four = _boxes[i];
      unsigned bits =
          Bits((four.min.x <= max.x) & (four.max.x >= min.x) & (four.min.z <= max.z) & (four.max.z >= min.z));
      if (bits == 0) continue;  // most are far away, and few above each other
      bits &= Bits((four.min.y <= max.y) & (four.max.y >= min.y));
      for (; bits != 0; bits &= bits - 1) call(*_items[4 * i + std::countr_zero(bits)]);
    }
  }

 private:
  static constexpr Vector3 Beyond = Vector3::One * std::numeric_limits<float>::infinity();  // where nobody meets it
  struct Boxes {
    FourVectors min, max;
  };

  int FreePlace() {
    if (_free.empty()) {
      const int count = static_cast<int>(_items.size());
      _items.resize(count + 4);
      _boxes.emplace_back();
      for (int place = count + 3; place >= count; --place) {
        Set(place, Beyond, -Beyond);
        _free.push_back(place);
      }
    }
    const int place = _free.back();
    _free.pop_back();
    return place;
  }
  void Set(int place, const Vector3& min, const Vector3& max) {
    _boxes[place / 4].min.Set(place % 4, min);
    _boxes[place / 4].max.Set(place % 4, max);
  }

  std::vector<Boxes> _boxes;
  std::vector<T*> _items;
  std::vector<int> _free;
};
