#include "engine/object/call_list.h"

#include <algorithm>

#include "engine/object/component.h"

void CallList::Add(Component& component, int order) {
  const Entry entry{order, component.InstanceId(), &component};
  // New components mostly belong near the end, so inserting is cheap.
  _added.insert(std::upper_bound(_added.begin(), _added.end(), entry), entry);
}

void CallList::Remove(const Component& component, int order) {
  const Entry entry{order, component.InstanceId(), nullptr};
  if (MarkRemoved(_added, entry) || MarkRemoved(_entries, entry)) _hasRemoved = true;
}

bool CallList::MarkRemoved(Entries& entries, const Entry& entry) {
  auto [first, last] = std::equal_range(entries.begin(), entries.end(), entry);
  // A component that was removed and added again has two entries.
  auto found = std::find_if(first, last, [](const Entry& one) { return one.component; });
  if (found == last) return false;
  found->component = nullptr;
  return true;
}

void CallList::MergeAdded() {
  if (!_added.empty()) {
    const auto middle = static_cast<ptrdiff_t>(_entries.size());
    _entries.insert(_entries.end(), _added.begin(), _added.end());
    std::inplace_merge(_entries.begin(), _entries.begin() + middle, _entries.end());
    _added.clear();
  }
  if (_hasRemoved) std::erase_if(_entries, [](const Entry& entry) { return !entry.component; });
  _hasRemoved = false;
}
