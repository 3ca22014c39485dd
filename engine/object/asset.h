// A thing of the content that is loaded once and shared: settings, templates, textures, sounds. Kept by the Assets of
// its App (engine/content).
#pragma once

#include <string>

#include "engine/object/ref.h"

class App;

class Asset : public Referable {
 public:
  const std::string& Path() const { return _path; }  // without extension; empty when made by code
  std::string Name() const { return _path.substr(_path.find_last_of('/') + 1); }

  App& GetApp() const { return *_app; }  // not for those made by code

  // After the fields have been set from the content.
  virtual void OnLoaded() {}
  // What its first use would else wait for.
  virtual void MakeReady() {}

 private:
  friend class Assets;
  std::string _path;
  App* _app = nullptr;
};
