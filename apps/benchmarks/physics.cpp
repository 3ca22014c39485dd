// One physics step of a full arena: 32 vehicles that drive among 500 solids and 100 triggers.
#include <benchmark/benchmark.h>

#include "engine/object/app.h"
#include "engine/object/world.h"
#include "engine/physics/collider.h"
#include "engine/physics/physics.h"
#include "engine/physics/rigid_body.h"

namespace {

class Arena {
 public:
  static constexpr int Vehicles = 32, FloorTiles = 100, Solids = 500, Triggers = 100;
  static constexpr float HalfWidth = 60;

  Arena() {
    const Layers& layers = app.Part<Physics>().GetLayers();
    car = layers.Number("Car"), wheel = layers.Number("Wheel"), debris = layers.Number("rb collider");
    zone = layers.Number("Zone"), ground = layers.Mask({"Default", "Hoverable"});
    for (int i = 0; i < FloorTiles; ++i) {
      AddBox("floor", {(i % 10) * 12.0f - 54, -0.5f, (i / 10) * 12.0f - 54}, {12, 1, 12});
    }
    for (int i = FloorTiles; i < Solids; ++i) AddBox("wall", Somewhere(0.5f), {1, 1, 1});
    for (int i = 0; i < Triggers; ++i) AddBox("zone", Somewhere(0.5f), {2, 1, 2}, zone).SetTrigger(true);
    for (int i = 0; i < Vehicles; ++i) AddVehicle();
    for (int i = 0; i < 100; ++i) Step();
  }

  void Step() {
    Drive();
    app.Step(Clock::StepLength);
  }
  void Drive() {
    for (SceneObject* vehicle : vehicles) {
      RigidBody& body = *vehicle->Find<RigidBody>();
      const Vector3 forward = vehicle->GetTransform().Forward(), position = body.Position();
      const bool isOutside = std::abs(position.x) > 45 || std::abs(position.z) > 45;
      const float speed = Dot(body.Velocity(), forward);
      body.Accelerate(forward * (speed < 12 ? 30.0f : 0.0f));
      body.AddSpin({0, isOutside ? 0.5f : 0.05f, 0});
      body.AddSpin(body.Spin() * -0.15f);
      body.AddVelocity(ProjectOn(body.Velocity(), vehicle->GetTransform().Right()) * -0.2f);
      if (vehicle->GetTransform().Up().y < 0.3f) vehicle->GetTransform().SetEulerAngles({0, 0, 0});
      RayHit hit;
      for (SceneObject* child : vehicle->Children()) {
        if (child->Name() != "wheel") continue;
        const Transform& wheelPlace = child->GetTransform();
        app.Part<Physics>().Raycast({wheelPlace.Position(), -wheelPlace.Up(), 0.5f, ground}, hit);
      }
    }
  }

  App app;

 private:
  Vector3 Somewhere(float height) {
    return {app.random.Range(-HalfWidth, HalfWidth), height, app.random.Range(-HalfWidth, HalfWidth)};
  }
  BoxCollider& AddBox(const char* name, const Vector3& centre, const Vector3& size, int layer = 0) {
    SceneObject& object = SceneObject::Create(name);
    object.SetLayer(layer);
    object.GetTransform().SetPosition(centre);
    BoxCollider& box = object.Add<BoxCollider>();
    box.SetBox({0, 0, 0}, size);
    return box;
  }
  void AddVehicle() {
    SceneObject& vehicle = SceneObject::Create("vehicle");
    vehicle.SetLayer(car);
    vehicle.GetTransform().SetPosition(Somewhere(1));
    vehicle.GetTransform().SetEulerAngles({0, app.random.Range(0.0f, 360.0f), 0});
    RigidBody& body = vehicle.Add<RigidBody>();
    body.SetMass(10);
    body.SetInterpolated(true);
    vehicle.Add<BoxCollider>().SetBox({0, 0.3f, 0}, {1.6f, 0.6f, 3});
    for (int i = 0; i < 4; ++i) {
      SceneObject& child = app.Objects().Create("wheel", &vehicle);
      child.SetLayer(wheel);
      child.GetTransform().SetLocalPosition({i & 1 ? 0.7f : -0.7f, 0, i & 2 ? 1.0f : -1.0f});
      SphereCollider& sphere = child.Add<SphereCollider>();
      sphere.SetRadius(0.35f);
      sphere.SetFriction(0);
    }
    SceneObject& box = app.Objects().Create("debris collider (generated)", &vehicle);
    box.SetLayer(debris);
    box.Add<RigidBody>().SetKinematic(true);
    box.Add<BoxCollider>().SetBox({0, 0.3f, 0}, {1.6f, 0.6f, 3});
    vehicles.push_back(&vehicle);
  }

  int car, wheel, debris, zone;
  LayerMask ground;
  std::vector<SceneObject*> vehicles;
};

void PhysicsStep(benchmark::State& state) {
  Arena arena;
  for (auto _ : state) arena.Step();
}
BENCHMARK(PhysicsStep)->Unit(benchmark::kMicrosecond);

}  // namespace
