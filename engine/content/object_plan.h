// Parsed form of templates and scenes: an object as its file describes it, merged with the templates that it is based
// on.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/object/describe.h"

class Assets;

// A field's value from a file. Later values for the same field override earlier ones: arrays as a whole, records member
// by member.
struct FieldPlan {
  const FieldInfo* field;
  Value value;
  std::shared_ptr<const std::string> file;
  int height;  // number of parents up to the object where the file's references start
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
  int idHeight = 0;  // number of parents up to the object from which the id can be found
  std::vector<ComponentPlan> components;
  std::vector<ObjectPlan> children;
};

// Tells objects of the same name apart in messages: "fence[7]".
inline std::string PlaceInList(size_t i) { return '[' + std::to_string(i) + ']'; }

// Both report errors and skip the faulty part. A scene is a list of objects: the children of a plan without a name.
ObjectPlan ReadTemplate(Assets& assets, const std::string& file, const std::string& name, const Table& written);
ObjectPlan ReadScene(Assets& assets, const std::string& file, const Value::Array& written);
