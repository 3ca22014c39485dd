// Updates those texts of the menu that are more than lookups, after the language has changed. A component of the root's
// object.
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
