// The navigation mesh of a scene: a component on any object of it. It is made of the scene's solid colliders on the
// layer "Default" that have no body, as they are when the scene is put in place, and goes with the object. A thread
// builds it meanwhile; who asks for it earlier waits.
#pragma once

#include <future>
#include <memory>
#include <string>
#include <vector>

#include "engine/math/vector.h"
#include "engine/object/component.h"

struct NavArea;
class NavigationObstacle;
class NavMeshQuery;

class NavigationMesh final : public Component {
 public:
  static void Describe(Description& d);
  NavigationMesh();
  ~NavigationMesh() override;

  void OnCreate() override;
  void OnDestroy() override;

  const NavMeshQuery* Ground();  // none: nothing to stand on
  // The bit of an area; 0 for a name that it does not have.
  uint32_t AreaBit(std::string_view name) const;
  void SetShut(const NavigationObstacle& obstacle, bool shut);

 private:
  struct Area {
    static void Describe(Description& d);
    std::string name;
    Vector3 centre;
    Vector3 size{1, 1, 1};
  };
  int KindOf(std::string_view name) const;
  void AddObstacle(const NavigationObstacle& obstacle, std::vector<NavArea>& kinds);

  // Of those who use it, in metres and degrees.
  float _radius = 1;
  float _height = 1.5f;
  float _step = 0.3f;
  float _slope = 35;
  std::vector<Area> _areas;  // along the axes of the world; the later one counts where two overlap

  struct Obstacle {
    const NavigationObstacle* component;  // only compared
    bool isShut;
  };
  std::vector<Obstacle> _obstacles;  // those that there were at the beginning
  std::vector<std::string> _kinds;   // names of areas; the first is number 1
  std::future<std::unique_ptr<NavMeshQuery>> _building;
  std::unique_ptr<NavMeshQuery> _ground;
};
