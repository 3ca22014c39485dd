// An object as its file describes it, with everything that it is based on put in: what templates and scenes are made
// of.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/object/describe.h"

class Assets;

// What a file gives to a field. A later one for the same field goes on top: an array is replaced whole, a record member
// by member.
struct FieldPlan {
  const FieldInfo* field;
  Value value;
  std::shared_ptr<const std::string> file;
  int height;  // so many parents up stands the object from which the file's references start
};

struct ComponentPlan {
  const TypeInfo* type;
  bool enabled = true;
  std::vector<FieldPlan> fields;
};

struct ObjectPlan {
  static void Describe(Description& d);

  std::string name, id, tag;
  int layer = 0;
  bool active = true;
  Vector3 position;
  Quaternion rotation;
  Vector3 scale{1, 1, 1};
  int idHeight = 0;  // so many parents up stands the object from which the id can be found
  std::vector<ComponentPlan> components;
  std::vector<ObjectPlan> children;
};

// How messages tell objects of one name apart: "fence[7]".
inline std::string PlaceInList(size_t i) { return '[' + std::to_string(i) + ']'; }

// Both report what is wrong and leave it out. A scene is a list of objects: the children of a plan without a name.
ObjectPlan ReadTemplate(Assets& assets, const std::string& file, const std::string& name, const Table& written);
ObjectPlan ReadScene(Assets& assets, const std::string& file, const Value::Array& written);
