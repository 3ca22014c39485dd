// Temporary content folder for one test, with only its own files, or with those of the game too.
#pragma once

#include <filesystem>
#include <fstream>
#include <map>
#include <string>

#include "engine/object/app.h"

using Files = std::map<std::string, std::string>;

class ContentFolder {
 public:
  enum class Base { Nothing, Game };  // Game: adds the files to those of content/, or replaces them

  explicit ContentFolder(const Files& files, Base base = Base::Nothing) {
    namespace fs = std::filesystem;
    std::string name = (fs::temp_directory_path() / "contentXXXXXX").string();
    _path = mkdtemp(name.data());
    if (base == Base::Game) {
      const fs::path game = fs::absolute("content");
      for (auto& entry : fs::recursive_directory_iterator(game)) {
        const fs::path here = _path / entry.path().lexically_relative(game);
        if (entry.is_directory()) {
          fs::create_directory(here);
        } else {
          fs::create_symlink(entry.path(), here);
        }
      }
    }
    for (auto& [file, text] : files) Write(file, text);
  }
  ~ContentFolder() { std::filesystem::remove_all(_path); }
  ContentFolder(const ContentFolder&) = delete;

  void Write(const std::string& file, const std::string& text) {
    std::filesystem::create_directories((_path / file).parent_path());
    std::filesystem::remove(_path / file);  // it may be a link to the game's file
    std::ofstream(_path / file) << text;
  }
  App::Options Options() const { return {.content = _path.string()}; }

 private:
  std::filesystem::path _path;
};
