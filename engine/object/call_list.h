// The components that get one kind of call, lower orders first, then by creation. Owned by World. It may change while
// it runs.
#pragma once

#include <vector>

class Component;

class CallList {
 public:
  void Add(Component& component, int order);
  void Remove(const Component& component, int order);

  // Calls everyone who was in the list at the beginning and has not left it before his turn.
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
    Component* component;  // none: has left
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
