// Observable list of rows, each a context of its own. A member of the screen that fills it:
//
//   auto& row = List.Add(std::make_shared<UIMissionElement>());  // its views exist now
//   row.TextReward = 50;
#pragma once

#include <algorithm>
#include <memory>
#include <stdexcept>
#include <vector>

#include "game/ui_framework/context.h"
#include "game/ui_framework/context_values.h"

// Changes that views of a list are notified of.
enum class ListChange { Add = 0, Remove = 1, PushToTop = 2, Clear = 3, Insert = 100 /* plus the index */ };

// Keeps a removed row alive until the next frame, since its own click handler may have removed it.
void KeepUntilNextFrame(std::shared_ptr<void> item);

template <class T>
class ContextList : public ContextProperty, private Writers<int, IContext*> {
 public:
  int Count() const { return static_cast<int>(_items.size()); }
  T& operator[](int index) const { return *_items.at(index); }
  auto begin() const { return _items.begin(); }  // of shared pointers
  auto end() const { return _items.end(); }

  // Notifies the views before it changes the list.
  T& Add(std::shared_ptr<T> item) {
    Tell(ListChange::Add, item.get());
    _items.push_back(std::move(item));
    return *_items.back();
  }
  T& Insert(int index, std::shared_ptr<T> item) {
    if (index < 0 || index > Count()) throw std::out_of_range("no place " + std::to_string(index) + " in a list");
    Tell(ListChange::Insert, item.get(), index);
    return **_items.insert(_items.begin() + index, std::move(item));
  }
  void Remove(const T& item) {
    auto found = std::find_if(_items.begin(), _items.end(), [&](const auto& one) { return one.get() == &item; });
    if (found != _items.end()) RemoveAt(static_cast<int>(found - _items.begin()));
  }
  void RemoveAt(int index) {
    std::shared_ptr<T> item = _items.at(index);
    Tell(ListChange::Remove, item.get());
    _items.erase(std::find(_items.begin(), _items.end(), item));
    KeepUntilNextFrame(std::move(item));
  }
  void Clear() {
    Tell(ListChange::Clear, nullptr);
    for (auto& item : std::exchange(_items, {})) KeepUntilNextFrame(std::move(item));
  }
  // `isBefore` compares two rows. Views move each row to the top, in the new order, so they show the reverse order.
  template <class F>
  void Sort(F isBefore) {
    std::stable_sort(_items.begin(), _items.end(), [&](const auto& a, const auto& b) { return isBefore(*a, *b); });
    for (auto& item : _items) Tell(ListChange::PushToTop, item.get());
  }

  ViewSlot* Shown() override { return this; }

 private:
  void Tell(ListChange change, T* item, int index = 0) {
    Writers<int, IContext*>::Tell(static_cast<int>(change) + index, item);
  }
  void Link(Callback<int, IContext*> view) override {
    Writers<int, IContext*>::Link(view);
    for (auto& item : _items) TellOnly(view, static_cast<int>(ListChange::Add), item.get());
  }

  std::vector<std::shared_ptr<T>> _items;
};
