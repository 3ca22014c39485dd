// A content folder of a few files for one test.
#pragma once

#include <filesystem>
#include <fstream>
#include <map>
#include <string>

#include "engine/object/app.h"

using Files = std::map<std::string, std::string>;

class ContentFolder {
 public:
  explicit ContentFolder(const Files& files) {
    std::string name = (std::filesystem::temp_directory_path() / "contentXXXXXX").string();
    _path = mkdtemp(name.data());
    for (auto& [file, text] : files) Write(file, text);
  }
  ~ContentFolder() { std::filesystem::remove_all(_path); }
  ContentFolder(const ContentFolder&) = delete;

  void Write(const std::string& file, const std::string& text) {
    std::filesystem::create_directories((_path / file).parent_path());
    std::ofstream(_path / file) << text;
  }
  App::Options Options() const { return {.content = _path.string()}; }

 private:
  std::filesystem::path _path;
};
