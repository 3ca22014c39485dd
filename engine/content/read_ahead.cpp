#include "engine/content/read_ahead.h"

#include <chrono>

#include "engine/content/assets.h"
#include "engine/object/app.h"

void ReadAhead::Add(const std::string& path) {
  if (_known.insert(path).second) _open.insert(_open.begin(), {path});
}

void ReadAhead::Work(double seconds) {
  using Clock = std::chrono::steady_clock;
  const auto end = Clock::now() + std::chrono::duration<double>(seconds);
  do {
    if (_open.empty()) return;
    Advance();
  } while (Clock::now() < end);
}

void ReadAhead::Advance() {
  Assets& assets = _app.Part<Assets>();
  File& file = _open.back();
  if (!file.isNext) {
    const std::optional<Value> text = assets.ReadText(file.path);
    file.isNext = text.has_value();
    if (!text) return _open.pop_back();
    file.isScene = text->Peek<Value::Array>();
    return AddNames(*text);  // `file` may be invalid after this
  }
  const File done = std::move(file);
  _open.pop_back();
  if (done.isScene) {
    assets.LoadScene(done.path);
    return;
  }
  if (const Ref<Asset> asset = assets.Load<Asset>(done.path)) asset->MakeReady();
}

// Any text with a slash may be the path of a file; there are few others.
void ReadAhead::AddNames(const Value& value) {
  if (auto* text = value.Peek<std::string>()) {
    if (text->find('/') != text->npos && _known.insert(*text).second) _open.push_back({*text});
  } else if (auto* list = value.Peek<Value::Array>()) {
    for (const Value& one : *list) AddNames(one);
  } else if (auto* table = value.Peek<Table>()) {
    for (const Table::Entry& entry : *table) AddNames(entry.value);
  }
}
