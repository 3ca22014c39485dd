// A list that a screen object holds for its list views.
#pragma once

#include <vector>

template <class T>
class ContextList {
 public:
  int Count() const { return static_cast<int>(_items.size()); }
  T& operator[](int index) const { return *_items[index]; }
  void Add(T& item) { _items.push_back(&item); }

 private:
  std::vector<T*> _items;
};
