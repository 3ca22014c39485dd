// Bindings that put something in their place: a copy of a template, or the model of a vehicle.
#pragma once

#include "engine/content/template.h"
#include "engine/math/box.h"
#include "engine/object/scene_object.h"
#include "game/ui_framework/ui_base_binding.h"

class ClipPlayer;
class UIBindingList;
class VehicleLibrary;

// Around all that is drawn of it, in its own coordinates. What stands around it may be scaled to nothing.
Box BoundsOf(SceneObject& object);
float ScaleToFit(const Vector3& size, const Vector3& room);  // 1 where it does; room of 0: no matter how large

class UIObjectSpawner : public UIBaseBinding {
 public:
  static void Describe(Description& d);
  void Assign(const OfferedProperty& property) override;

  // What was there goes first. A name or place that there is not leaves it empty.
  virtual void Apply(const std::string& name);
  void ApplyIndex(int index);
  void Clear();

 protected:
  // Itself takes the name too: a carousel knows its items by them.
  SceneObject& DoInstantiate(const Template& original, const std::string& name);

 private:
  void SendUpdateToList();

  std::vector<Ref<Template>> _objects;
  Ref<Transform> _pivot;                       // under which copies stand; none: itself
  bool _disableExpensive = false;              // no shadows
  bool _enableShadowCaster = false;            // casts them and receives none
  Ref<SceneObject> _transformChangedListener;  // whose IChildCaches hear of each copy
  std::vector<Ref<SceneObject>> _instances;
};

class UIVehicleSpawner : public UIObjectSpawner {
 public:
  static void Describe(Description& d);
  void Apply(const std::string& name) override;  // a vehicle's, else that of a template

 private:
  Ref<VehicleLibrary> _vehicleLibrary;
  bool _applyVehicleScale = false;
  Vector3 _stage;  // how much room there is, in metres: what is larger is made smaller. 0: no matter how large
};

// Plays the clip of a name.
class UIAnimationBinding : public UIBaseBinding {
 public:
  static void Describe(Description& d);
  void OnCreate() override;
  void Assign(const OfferedProperty& property) override;

 private:
  void Apply(const std::string& animationName);
  Ref<ClipPlayer> _animation;
};

// Tells a context which object it is.
class UIObjectBinding : public UIBaseBinding {
 public:
  static void Describe(Description& d) { UIBaseBinding::Describe(d); }
  void AssignGetter(const OfferedProperty& property) override;

 private:
  Ref<SceneObject> GetSceneObject() const { return GetObject(); }
};
