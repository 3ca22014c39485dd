// Bindings that spawn an object: an instance of a template, or the model of a vehicle.
#pragma once

#include "engine/content/template.h"
#include "engine/math/box.h"
#include "engine/object/scene_object.h"
#include "game/ui_framework/ui_base_binding.h"

class ClipPlayer;
class UIBindingList;
class VehicleLibrary;

// Bounding box of all its meshes, in local coordinates. Works even if a parent is scaled to 0.
Box BoundsOf(SceneObject& object);
float ScaleToFit(const Vector3& size, const Vector3& room);  // 1 if it fits already; a room of 0 means unlimited

class UIObjectSpawner : public UIBaseBinding {
 public:
  static void Describe(Description& d);
  void Assign(const OfferedProperty& property) override;

  // Replaces the current instance. An unknown name or index leaves it empty.
  virtual void Apply(const std::string& name);
  void ApplyIndex(int index);
  void Clear();

 protected:
  // Also renames its own object, since a carousel identifies its items by name.
  SceneObject& DoInstantiate(const Template& original, const std::string& name);

 private:
  void SendUpdateToList();

  std::vector<Ref<Template>> _objects;
  Ref<Transform> _pivot;                       // parent of the instances; null: this object
  bool _disableExpensive = false;              // no shadows
  bool _enableShadowCaster = false;            // casts them and receives none
  Ref<SceneObject> _transformChangedListener;  // its IChildCaches are told of each instance
  std::vector<Ref<SceneObject>> _instances;
};

class UIVehicleSpawner : public UIObjectSpawner {
 public:
  static void Describe(Description& d);
  void Apply(const std::string& name) override;  // name of a vehicle, or else of a template

 private:
  Ref<VehicleLibrary> _vehicleLibrary;
  bool _applyVehicleScale = false;
  Vector3 _stage;  // available room in metres; larger models are scaled down. 0: unlimited
};

// Plays a clip by name.
class UIAnimationBinding : public UIBaseBinding {
 public:
  static void Describe(Description& d);
  void OnCreate() override;
  void Assign(const OfferedProperty& property) override;

 private:
  void Apply(const std::string& animationName);
  Ref<ClipPlayer> _animation;
};

// Passes its object to the context.
class UIObjectBinding : public UIBaseBinding {
 public:
  static void Describe(Description& d) { UIBaseBinding::Describe(d); }
  void AssignGetter(const OfferedProperty& property) override;

 private:
  Ref<SceneObject> GetSceneObject() const { return GetObject(); }
};
