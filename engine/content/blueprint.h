// An object plan prepared for fast copying: types, values and assets are resolved once, not for each copy.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/content/object_plan.h"

class World;
struct Scene;

class Blueprint {
 public:
  Blueprint(Assets& assets, ObjectPlan plan);
  Blueprint(const Blueprint&) = delete;

  const ObjectPlan& Plan() const { return _plan; }
  std::vector<const Component*> Components() const;  // samples, of the root object

  // Create the object, or the objects of a scene, with fields and references set. Their calls wait for World::Awaken.
  SceneObject& Build(World& world, SceneObject* parent, Scene* scene) const;
  std::vector<SceneObject*> BuildScene(World& world, Scene& scene) const;

 private:
  class Reader;
  struct Part {
    const TypeInfo* type;
    bool enabled;
    std::unique_ptr<Component> sample;     // holds the values that are the same in every copy
    std::vector<const FieldInfo*> fixed;   // the fields copied from it
    std::vector<const FieldPlan*> linked;  // those that refer to objects of the copy, in order
  };
  struct Node {
    const ObjectPlan* plan;
    int parent;
    int end;  // the index after its last descendant; all of these directly follow it
    std::vector<Part> parts;
  };

  bool IsScene() const { return _plan.name.empty(); }
  void AddNode(const ObjectPlan& plan, int parent);
  Part Prepare(const ComponentPlan& plan, int node) const;
  int FindPath(int from, std::string_view path) const;  // -1 if there is none
  int FindId(int from, std::string_view id) const;
  int Above(int node, int height) const;
  std::string PathOf(int node) const;
  void BuildNode(const Node& node, SceneObject& object) const;
  void Link(const std::vector<SceneObject*>& copies) const;

  Assets& _assets;
  ObjectPlan _plan;
  std::vector<Node> _nodes;
};
