// Determinism: the same run gives the same result, to the last bit, and does not depend on memory addresses. This
// allows comparing peers with each other, and reproducing errors.
#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/object/world.h"
#include "engine/physics/collider.h"
#include "engine/physics/contact.h"
#include "engine/physics/physics.h"
#include "engine/physics/rigid_body.h"
#include "engine/time/tween.h"

namespace {

PerApp<std::string> story;

SceneObject& MakeBox(App& app, std::string name, const Vector3& position, const Vector3& size) {
  SceneObject& box = app.Objects().Create(std::move(name));
  box.GetTransform().SetPosition(position);
  box.GetTransform().SetLocalScale(size);
  box.Add<BoxCollider>();
  return box;
}

// Drives around at random, hits the others, and after a while is destroyed and replaced.
class Bumper : public Component {
 public:
  static void Make(App& app) {
    Random& random = app.random;
    const Vector3 place = Vector3{0, 4, 0} + random.InUnitSphere() * 3;
    SceneObject& object = MakeBox(app, "bumper", place, {1, 0.5f, random.Range(1.0f, 2.0f)});
    object.Add<RigidBody>().SetInterpolated(random.Range(0, 2));
    object.Add<Bumper>();
  }

  void OnStart() override { Start(Live()); }
  void OnStep() override {
    RigidBody& body = *GetObject().Find<RigidBody>();
    body.Accelerate(GetTransform().Forward() * 30);
    body.AddSpin(GetApp().random.OnUnitSphere());
  }
  void OnContactBegin(const Contact& contact) override {
    Tell("hits " + std::to_string(contact.collider.InstanceId()), contact.relativeVelocity);
  }
  void OnLateFrame() override {
    RayHit hit;
    const bool isHit = GetApp().Part<Physics>().Raycast({GetTransform().Position(), GetTransform().Forward()}, hit);
    Tell("sees " + std::to_string(isHit ? hit.collider->InstanceId() : 0), GetTransform().Position());
  }

 private:
  Routine Live() {
    co_await Seconds(GetApp().random.Range(0.5f, 3.0f));
    GetApp().Part<Tweens>().Scale(GetTransform(), Vector3::One * 0.1f, 0.5f).OnComplete(this, [this] {
      Destroy(GetObject());
      Make(GetApp());
    });
  }
  void Tell(const std::string& what, const Vector3& number) {
    char text[100];
    std::snprintf(text, sizeof text, "%d %s %a %a %a\n", InstanceId(), what.c_str(), number.x, number.y, number.z);
    *story += text;
  }
};

void Fill(App& app) {
  MakeBox(app, "floor", {0, -0.5f, 0}, {12, 1, 12});
  for (float side : {-6.0f, 6.0f}) {
    MakeBox(app, "wall", {side, 2, 0}, {1, 4, 12});
    MakeBox(app, "wall", {0, 2, side}, {12, 4, 1});
  }
  for (int i = 0; i < 15; ++i) Bumper::Make(app);
}

}  // namespace

TEST(App, IsDeterministic) {
  App first({.seed = 5}), second({.seed = 5});
  Fill(first);
  Fill(second);
  for (int frame = 0; frame < 400; ++frame) {
    const double seconds = frame % 50 == 0 ? 0.1 : 0.016;
    for (App* app : {&first, &second}) {
      App::Scope scope(*app);
      story->clear();
      app->Step(seconds);
    }
    App::Scope scope(second);
    const std::string told = *story;
    App::Scope other(first);
    ASSERT_EQ(*story, told) << "in frame " << frame;
    ASSERT_GT(told.size(), 100u);
  }
}
