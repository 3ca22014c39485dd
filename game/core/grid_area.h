// Uniform grid over the ground, for finding the elements near a point. It does not own its elements.
#pragma once

#include <algorithm>
#include <cmath>
#include <unordered_map>
#include <vector>

#include "engine/math/box.h"
#include "engine/object/app.h"

// For developers: a blue box round cell (x, z) of a grid, for a moment.
void DrawGridCell(const Box& bounds, int resolution, int x, int z);

template <class T>
class GridArea {
 public:
  // `bounds` is centred on the origin; its height does not matter.
  GridArea(int resolution, const Box& bounds)
      : _bounds(bounds), _resolution(resolution), _cells(static_cast<size_t>(resolution) * resolution) {}

  struct Cell {
    std::vector<int> UIDs;
    std::vector<T> items;
  };
  const std::vector<Cell>& Grid() const { return _cells; }  // cell (x, z) is at x + z * resolution

  // Registers the element in every cell that the square from position - size to position + size overlaps. An element
  // wholly outside the region is not registered.
  void InjectIntoGrid(T element, const Vector3& position, float size, int UID) {
    if (_idToGridIndex.contains(UID)) {
      App::Current().log.Warning("Adding duplicate element in grid cell");
      return;
    }
    std::vector<int> cells;
    ForEachCell(position, size, [&](int index) {
      _cells[index].UIDs.push_back(UID);
      _cells[index].items.push_back(element);
      cells.push_back(index);
    });
    if (!cells.empty()) _idToGridIndex.emplace(UID, std::move(cells));
  }

  void RemoveElement(int UID) {
    auto found = _idToGridIndex.find(UID);
    if (found == _idToGridIndex.end()) {
      App::Current().log.Warning("Trying to remove non-existant element in grid");
      return;
    }
    for (int index : found->second) {
      Cell& cell = _cells[index];
      auto place = std::find(cell.UIDs.begin(), cell.UIDs.end(), UID) - cell.UIDs.begin();
      cell.UIDs.erase(cell.UIDs.begin() + place);
      cell.items.erase(cell.items.begin() + place);
    }
    _idToGridIndex.erase(found);
  }

  // Writes the elements of the cells around the position into the buffer, without duplicates and in order of first
  // appearance, as many as fit. Returns their number.
  template <class Buffer>
  int GetElementsNoAlloc(const Vector3& position, float size, Buffer& buffer) const {
    int count = 0;
    _found.clear();
    ForEachCell(position, size, [&](int index) {
      const Cell& cell = _cells[index];
      for (size_t i = 0; i < cell.UIDs.size() && count < static_cast<int>(std::size(buffer)); ++i) {
        if (std::find(_found.begin(), _found.end(), cell.UIDs[i]) != _found.end()) continue;
        _found.push_back(cell.UIDs[i]);
        buffer[count++] = cell.items[i];
      }
    });
    return count;
  }

  void DrawGridBox(int x, int z) const { DrawGridCell(_bounds, _resolution, x, z); }

 private:
  template <class F>
  void ForEachCell(const Vector3& position, float size, F visit) const {
    const Vector3 fromCorner = position - _bounds.centre + _bounds.extents;
    const float width = _bounds.Size().x / _resolution, depth = _bounds.Size().z / _resolution;
    const int endX = End(fromCorner.x + size, width), endZ = End(fromCorner.z + size, depth);
    for (int x = First(fromCorner.x - size, width); x < endX; ++x) {
      for (int z = First(fromCorner.z - size, depth); z < endZ; ++z) visit(x + z * _resolution);
    }
  }
  int First(float from, float width) const {
    return static_cast<int>(std::clamp(std::floor(from / width), 0.0f, static_cast<float>(_resolution)));
  }
  int End(float to, float width) const {
    return static_cast<int>(std::clamp(std::ceil(to / width), 0.0f, static_cast<float>(_resolution)));
  }

  Box _bounds;
  int _resolution;
  std::vector<Cell> _cells;
  std::unordered_map<int, std::vector<int>> _idToGridIndex;
  mutable std::vector<int> _found;  // by the running query; kept for its memory
};
