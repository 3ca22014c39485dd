// The engine's part of a frame in a match, without drawing: 20 cars find their way through the castle. They are driven
// as in the game: by forces, velocities and a raycast.
#include <benchmark/benchmark.h>

#include "engine/content/scenes.h"
#include "engine/navigation/navigation.h"
#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/object/scene_object.h"
#include "engine/object/world.h"
#include "engine/physics/collider.h"
#include "engine/physics/physics.h"
#include "engine/physics/rigid_body.h"

namespace {

class Driver : public Component {
 public:
  bool stands = false;

  void OnCreate() override {
    _body = GetObject().Find<RigidBody>();
    for (SceneObject* child : GetObject().Children()) {
      if (child->Name() == "wheel") _wheels.push_back(child);
    }
    _ground = Physics_().GetLayers().Mask({"Default", "Hoverable"});
    for (SceneObject* spawn : GetApp().Objects().FindAllTagged("playerspawn")) {
      _goals.push_back(spawn->GetTransform().Position());
    }
  }
  void OnFrame() override {
    Probe();
    if (stands) return;
    const double now = GetApp().clock.Now();
    const Vector3 position = GetTransform().Position();
    if (position.y < -5 || GetTransform().Up().y < 0) GetTransform().SetPose(_goals[0] + Vector3::Up, {});
    if (Length(_body->Velocity()) > 1) _lastWay = now;
    if (now > _lastWay + 1) _backUntil = _lastWay = now + 0.8;
    if (now > _nextPlan) Plan();
    while (_corner < _count && Distance(_corners[_corner], position) < 4) ++_corner;
    if (_corner >= _count) return;
    const Vector3 way = GetTransform().InverseTransformPoint(_corners[_corner]);
    _steer = std::clamp(way.x / std::max(way.z, 1.0f), -1.0f, 1.0f) * (now < _backUntil ? -1.0f : 1.0f);
  }
  void OnStep() override {
    const Transform& place = GetTransform();
    const Vector3 forward = place.Forward();
    const float speed = Dot(_body->Velocity(), forward);
    const float way = GetApp().clock.Now() < _backUntil ? -0.6f : std::abs(_steer) > 0.5f && speed > 8 ? -0.3f : 1.0f;
    const float force = stands ? 0 : 350 * way * (1 - 0.9f * std::clamp(speed / 20, 0.0f, 1.0f));
    const Vector3 drive = forward * (force * 0.02f);
    if (force != 0) {
      for (size_t i = 0; i < 4; ++i) {
        if (_grounded[i])
          _body->Accelerate(i < 2 ? drive * 0.4f : drive, _wheels[i]->GetTransform().Position() - Vector3{0, 0.5f, 0});
      }
    }
    if (!_grounded[0] && !_grounded[1] && !_grounded[2] && !_grounded[3]) return;
    _body->AddSpin({0, _steer * 0.3f, 0});
    const Vector3 aside = ProjectOn(_body->Velocity(), place.Right());
    _body->AddVelocity(ClampLength(Vector3{-aside.x, 0, -aside.z} * 0.2f, 0.8f));
    _body->AddSpin(_body->Spin() * -0.15f);
    _body->SetVelocity(ClampLength(_body->Velocity(), 20));
    _body->Accelerate(place.Up() * (-0.4f * Length(_body->Velocity())));
  }

 private:
  Physics& Physics_() const { return GetApp().Part<Physics>(); }
  void Probe() {
    RayHit hit;
    const Transform& wheel = _wheels[_probed]->GetTransform();
    _grounded[_probed] = Physics_().Raycast({wheel.Position(), -wheel.Up(), 0.54f, _ground}, hit);
    _probed = (_probed + 1) % 4;
  }
  void Plan() {
    _nextPlan = GetApp().clock.Now() + 2;
    const Vector3 goal = _goals[static_cast<size_t>(GetApp().random.Range(0, static_cast<int>(_goals.size())))];
    GetApp().Part<Navigation>().FindPath(GetTransform().Position(), goal, AllAreas, _path);
    _count = _path.Corners(_corners);
    _corner = 1;
  }

  RigidBody* _body = nullptr;
  std::vector<SceneObject*> _wheels;
  std::vector<Vector3> _goals;
  LayerMask _ground;
  bool _grounded[4] = {};
  size_t _probed = 0;
  NavPath _path;
  Vector3 _corners[64];
  int _corner = 0, _count = 0;
  double _nextPlan = 0, _lastWay = 0, _backUntil = 0;
  float _steer = 0;
};

class Castle {
 public:
  explicit Castle(bool stands) {
    App::Scope scope(app);
    for (const char* scene : {"castle-gameplay", "castle-scenery"}) app.Part<Scenes>().Load(scene);
    app.Step(0);
    app.Step(0);
    const auto spawns = app.Objects().FindAllTagged("playerspawn");
    for (size_t i = 0; i < 20; ++i) {
      const Vector3 aside = static_cast<float>(i / spawns.size()) * Vector3{3, 0, 0};
      MakeCar(spawns[i % spawns.size()]->GetTransform().Position() + aside).stands = stands;
    }
    for (int i = 0; i < 300; ++i) app.Step(1 / 60.0);
  }
  App app;

 private:
  SceneObject& Make(const char* name, const char* layer, SceneObject* parent) {
    SceneObject& object = app.Objects().Create(name, parent);
    object.SetLayer(app.Part<Physics>().GetLayers().Number(layer));
    return object;
  }
  Driver& MakeCar(const Vector3& position) {
    SceneObject& car = Make("car", "Car", nullptr);
    car.GetTransform().SetPosition(position);
    RigidBody& body = car.Add<RigidBody>();
    body.SetMass(10);
    body.SetInterpolated(true);
    body.SetCentreOfMass({0, 0.2f, 0});
    std::vector<Vector3> points;  // as in vehicles/parts/car
    for (const Vector3& p : {Vector3{1.02f, 0.2f, 1.6f}, Vector3{0.7f, 0.2f, 2.1f}, Vector3{1.02f, 1.1f, 1.6f},
                             Vector3{0.7f, 1.1f, 2.1f}, Vector3{0.6f, 1.8f, 0.9f}}) {
      for (int i = 0; i < 4; ++i) points.push_back({i & 1 ? p.x : -p.x, p.y, i & 2 ? p.z : -p.z});
    }
    car.Add<ConvexCollider>().SetPoints(points);
    for (int i = 0; i < 4; ++i) {
      SceneObject& wheel = Make("wheel", "Wheel", &car);
      wheel.GetTransform().SetLocalPosition({i & 1 ? 0.55f : -0.55f, 0.45f, i & 2 ? -1.2f : 1.2f});
      SphereCollider& sphere = wheel.Add<SphereCollider>();
      sphere.SetRadius(0.45f);
      sphere.SetFriction(0);
    }
    SceneObject& box = Make("debris collider", "rb collider", &car);
    box.Add<RigidBody>().SetKinematic(true);
    box.Add<BoxCollider>().SetBox({0, 0.9f, 0}, {2.2f, 1.3f, 4.2f});
    return car.Add<Driver>();
  }
};

void CarsInTheCastle(benchmark::State& state) {
  Castle castle(state.range(0) == 0);
  for (auto _ : state) castle.app.Step(1 / 60.0);
}
BENCHMARK(CarsInTheCastle)->ArgName("drive")->Arg(1)->Arg(0)->Unit(benchmark::kMicrosecond);

}  // namespace
