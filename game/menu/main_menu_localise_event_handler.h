// After a change of the language, builds those texts of the menu anew that are no mere lookups. Stands beside the root.
#pragma once

#include "engine/object/component.h"

class Description;

class MainMenuLocaliseEventHandler : public Component {
 public:
  static void Describe(Description& d);
  void OnStart() override;

 private:
  void OnLocalise();
};
