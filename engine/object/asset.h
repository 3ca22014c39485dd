// Base of content that is loaded once and shared: settings, templates, textures, sounds. Owned by the Assets of its App
// (engine/content).
#pragma once

#include <string>

#include "engine/object/ref.h"

class App;

class Asset : public Referable {
 public:
  const std::string& Path() const { return _path; }  // without extension; empty if created by code
  std::string Name() const { return _path.substr(_path.find_last_of('/') + 1); }

  App& GetApp() const { return *_app; }  // only if loaded from the content

  // Called after the fields have been set from the content.
  virtual void OnLoaded() {}
  // Does slow work ahead of the first use, which would otherwise wait for it.
  virtual void MakeReady() {}

 private:
  friend class Assets;
  std::string _path;
  App* _app = nullptr;
};
