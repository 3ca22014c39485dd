// The navigation mesh of a scene: a component on any of its objects. It is built from the scene's solid colliders on
// the layer "Default" that have no body, as they are when the scene is placed. That happens on another thread, and the
// first query waits for it.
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

  const NavMeshQuery* Ground();  // null: no ground
  // Returns the bit of an area; 0 for an unknown name.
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

  // Size and abilities of the agents, in metres and degrees.
  float _radius = 1;
  float _height = 1.5f;
  float _step = 0.3f;
  float _slope = 35;
  std::vector<Area> _areas;  // axis-aligned; where two overlap, the later one counts

  struct Obstacle {
    const NavigationObstacle* component;  // only compared
    bool isShut;
  };
  std::vector<Obstacle> _obstacles;  // found when the mesh was built
  std::vector<std::string> _kinds;   // names of areas; the first is number 1
  std::future<std::unique_ptr<NavMeshQuery>> _building;
  std::unique_ptr<NavMeshQuery> _ground;
};
