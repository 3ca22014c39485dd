// What one App has loaded of its content folder: each file once, shared by all who ask for it. A part of App.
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

  // At once; the path is the file's below the content folder, in exact case, without extension. A missing file gives
  // none without a log line, and the next call tries again; an asset of another type gives none with an error line.
  template <class T>
  Ref<T> Load(std::string_view path) {
    Asset* asset = LoadAny(path);
    T* fitting = dynamic_cast<T*>(asset);
    if (asset && !fitting) ReportType(*asset, typeid(T));
    return fitting;
  }
  // By the name of its object, which is its file's, or by as much of its path as is known: "crowns/large crown".
  Ref<Template> FindTemplate(std::string_view name);
  // Kept, for arenas come round again. One that cannot be read is empty.
  const Blueprint& LoadScene(const std::string& path);

  // A file as it is: a font, a picture. With its extension; none when it is missing or lies outside the content folder.
  std::optional<std::string> ReadFile(std::string_view file) const;
  // The same without bringing all of it into memory, for large files of which little is needed.
  std::shared_ptr<const std::string_view> MapFile(std::string_view file) const;
  std::optional<Value> ReadText(const std::string& path);  // of a JSON file, not yet understood
  // The paths of all JSON files, in alphabetical order, as Load takes them.
  std::vector<std::string> List() const;

  // Something is wrong in a file. Each message is logged once, however often the file is used.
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
