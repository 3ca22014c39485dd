#include "engine/render/shader_parameters.h"

#include <algorithm>
#include <mutex>
#include <string>

#include "engine/render/texture.h"

ValueId ValueIdOf(std::string_view name) {
  static std::mutex mutex;
  static std::vector<std::string> names;
  std::scoped_lock lock(mutex);
  auto found = std::find(names.begin(), names.end(), name);
  const auto id = static_cast<ValueId>(found - names.begin());
  if (found == names.end()) names.emplace_back(name);
  return id;
}

ShaderParameters::Entry& ShaderParameters::At(ValueId id) {
  for (Entry& entry : _entries) {
    if (entry.id == id) return entry;
  }
  return _entries.emplace_back(Entry{id, false, {}, {}});
}

void ShaderParameters::Set(ValueId id, const Vector4& value) { At(id) = {id, false, value, {}}; }
void ShaderParameters::Set(ValueId id, Texture* value) { At(id) = {id, true, {}, value}; }

void ShaderParameters::Remove(ValueId id) {
  std::erase_if(_entries, [id](const Entry& entry) { return entry.id == id; });
}

const Vector4* ShaderParameters::Find(ValueId id) const {
  for (const Entry& entry : _entries) {
    if (entry.id == id) return entry.isTexture ? nullptr : &entry.number;
  }
  return nullptr;
}

const Ref<Texture>* ShaderParameters::FindTexture(ValueId id) const {
  for (const Entry& entry : _entries) {
    if (entry.id == id) return entry.isTexture ? &entry.texture : nullptr;
  }
  return nullptr;
}
