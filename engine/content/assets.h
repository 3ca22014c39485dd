// Loads the files of the content folder and caches them, so that all users of a file share it. A part of App.
#pragma once

#include <memory>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <typeinfo>
#include <unordered_map>
#include <vector>

#include "engine/object/asset.h"
#include "engine/object/value.h"

class App;
class Blueprint;
class Description;
class Template;

class Assets {
 public:
  explicit Assets(App& app);
  ~Assets();
  Assets(const Assets&) = delete;

  // Loads an asset before it returns. The path is relative to the content folder, case-sensitive and without extension.
  // If the file is missing, returns null without an error, and the next call tries again. For an asset of another type,
  // logs an error and returns null.
  template <class T>
  Ref<T> Load(std::string_view path) {
    Asset* asset = LoadAny(path);
    T* fitting = dynamic_cast<T*>(asset);
    if (asset && !fitting) ReportType(*asset, typeid(T));
    return fitting;
  }
  // Finds a template by its name, or by the end of its path: "crowns/large crown".
  Ref<Template> FindTemplate(std::string_view name);
  // Cached, as arenas are played again and again. A scene that cannot be read is empty.
  const Blueprint& LoadScene(const std::string& path);

  // Reads a raw file, such as a font or a picture. The name includes the extension. Empty if the file is missing or
  // outside the content folder.
  std::optional<std::string> ReadFile(std::string_view file) const;
  // Memory-maps a file, for large ones of which only parts are needed.
  std::shared_ptr<const std::string_view> MapFile(std::string_view file) const;
  std::optional<Value> ReadText(const std::string& path);  // parses a JSON file
  // The paths of all JSON files, in alphabetical order, as Load takes them.
  std::vector<std::string> List() const;

  // Logs an error in a file. Each message is logged only once.
  void Report(const std::string& file, const std::string& message);

 private:
  struct AssetText {
    std::string file;
    Table written;
  };

  Asset* LoadAny(std::string_view path);
  Asset* LoadTemplate(const std::string& path, const Table& written);
  Asset* LoadData(const std::string& path, const Table& written);
  std::vector<AssetText> WithBases(AssetText text);
  void ReadFields(Asset& asset, const Description& description, const AssetText& text);
  Asset* Keep(const std::string& path, std::unique_ptr<Asset> asset);
  void ReportType(const Asset& asset, const std::type_info& wanted);

  App& _app;
  std::unordered_map<std::string, std::unique_ptr<Asset>> _loaded;  // by path
  std::unordered_map<std::string, std::unique_ptr<const Blueprint>> _scenes;
  std::unordered_map<std::string, std::vector<std::string>> _pathsByName;
  std::set<std::string> _reported;
};
