// Component of the boot scene: chooses the first level, loads its scenes in parallel, then unloads the boot scene.
#pragma once

#include <string>
#include <vector>

#include "engine/object/app.h"
#include "engine/object/component.h"

class Description;
class Image;
class SceneSetupObject;

class SceneLoader : public Component {
 public:
  static void Describe(Description& d);

  // The level that the boot scene will load. The developers' start scene may set it before; otherwise it is chosen
  // here.
  static PerApp<Ref<SceneSetupObject>> scene;

  void OnCreate() override;
  void OnStart() override;

 private:
  Routine LoadScene();
  Routine ShowLogo();
  Routine InitialiseScene(float leastSeconds);
  static void LoginToGameServices();

  std::string _initialLevel = "tutorial";  // while the tutorial is not complete
  Ref<SceneObject> _loadingScreen;
  Ref<Image> _quendarineLogo;
  std::vector<std::string> _readAhead;  // paths of assets that this and other levels will need
};
