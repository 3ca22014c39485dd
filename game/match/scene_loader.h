// The boot scene's component: chooses the first level, loads its scenes side by side and leaves the stage to them.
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

  // The level that the boot scene will load. Set before it opens by the developers' start scene, else chosen here.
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
  std::vector<std::string> _readAhead;  // paths of what this and other levels will need
};
