// List of the components that get one kind of call, sorted by order, then by creation. Owned by World. It may change
// while it runs.
#pragma once

#include <vector>

class Component;

class CallList {
 public:
  void Add(Component& component, int order);
  void Remove(const Component& component, int order);

  // Calls each component that is in the list when this begins, unless it is removed before its turn.
  template <class F>
  void Run(F call) {
    MergeAdded();
    for (size_t i = 0; i < _entries.size(); ++i) {
      if (Component* component = _entries[i].component) call(*component);
    }
  }

 private:
  struct Entry {
    int order;
    int creation;
    Component* component;  // null if removed
    bool operator<(const Entry& other) const {
      return order != other.order ? order < other.order : creation < other.creation;
    }
  };
  using Entries = std::vector<Entry>;  // sorted

  static bool MarkRemoved(Entries& entries, const Entry& entry);
  void MergeAdded();

  Entries _entries;
  Entries _added;  // wait for the next run
  bool _hasRemoved = false;
};
