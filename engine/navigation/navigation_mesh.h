// The navigation mesh of a scene: a component on any object of it. It is built when the scene is put in place, from the
// scene's solid colliders on the layer "Default" that have no body, and goes with the object.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/math/vector.h"
#include "engine/object/component.h"

class NavigationMesh final : public Component {
 public:
  static void Describe(Description& d);
  NavigationMesh();
  ~NavigationMesh() override;

  void OnCreate() override;
  void OnDestroy() override;

 private:
  friend class Navigation;
  struct Area {
    static void Describe(Description& d);
    std::string name;
    Vector3 centre, size;
  };
  struct Data;

  // Of the walker, in metres and degrees.
  float _radius = 1;
  float _height = 1.5f;
  float _step = 0.3f;
  float _slope = 30;
  std::vector<Area> _areas;
  std::unique_ptr<Data> _data;  // none: nothing to walk on
};
