#include "engine/render/values.h"

#include <algorithm>
#include <deque>
#include <mutex>
#include <string>

#include "engine/render/texture.h"

namespace {

struct Names {
  std::mutex mutex;
  std::deque<std::string> list;
};
Names& AllNames() {
  static Names names;
  return names;
}

}  // namespace

ValueId ValueIdOf(std::string_view name) {
  Names& names = AllNames();
  std::scoped_lock lock(names.mutex);
  auto found = std::find(names.list.begin(), names.list.end(), name);
  const auto id = static_cast<ValueId>(found - names.list.begin());
  if (found == names.list.end()) names.list.emplace_back(name);
  return id;
}

std::string_view ValueNameOf(ValueId id) {
  Names& names = AllNames();
  std::scoped_lock lock(names.mutex);
  return names.list.at(static_cast<size_t>(id));
}

ValueSet::Entry& ValueSet::At(ValueId id) {
  for (Entry& entry : _entries) {
    if (entry.id == id) return entry;
  }
  return _entries.emplace_back(Entry{id, false, {}, {}});
}

void ValueSet::Set(ValueId id, const Vector4& value) { At(id) = {id, false, value, {}}; }
void ValueSet::Set(ValueId id, Texture* value) { At(id) = {id, true, {}, value}; }

void ValueSet::Remove(ValueId id) {
  std::erase_if(_entries, [id](const Entry& entry) { return entry.id == id; });
}

const Vector4* ValueSet::Find(ValueId id) const {
  for (const Entry& entry : _entries) {
    if (entry.id == id) return entry.isTexture ? nullptr : &entry.number;
  }
  return nullptr;
}

const Ref<Texture>* ValueSet::FindTexture(ValueId id) const {
  for (const Entry& entry : _entries) {
    if (entry.id == id) return entry.isTexture ? &entry.texture : nullptr;
  }
  return nullptr;
}
