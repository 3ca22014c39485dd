#include "engine/physics/physics.h"

#include "engine/content/assets.h"
#include "engine/object/app.h"
#include "engine/physics/collider.h"
#include "engine/physics/encounters.h"
#include "engine/physics/rigid_body.h"
#include "engine/physics/simulation.h"

struct Physics::Parts {
  explicit Parts(const Layers& layers) : placement(layers) {}
  Placement placement;
  Simulation simulation{placement};
  Encounters encounters{placement};
};

Physics::Physics(App& app) : _app(app), _parts(std::make_unique<Parts>(_layers)) {
  if (Ref<Layers> layers = app.Part<Assets>().Load<Layers>(Layers::ContentPath)) _layers = *layers;
  app.At(Phase::StepBegin, [this] { BeginStep(); });
  app.At(Phase::Simulation, [this] { Simulate(); });
  app.At(Phase::Contacts, [this] { _parts->encounters.Tell(); });
  app.At(Phase::StepsDone, [this] { ShowBodies(); });
}

Physics::~Physics() = default;

Placement& Physics::GetPlacement() { return _parts->placement; }

// ---- Steps

void Physics::BeginStep() {
  Placement& placement = _parts->placement;
  placement.Refresh();
  placement.SetOnlyShows(true);
  for (BodyMotion* body : placement.Bodies()) {
    if (body->showsBetween) body->ShowOwn();
    body->former = body->pose;
  }
  placement.SetOnlyShows(false);
}

void Physics::Simulate() {
  _parts->simulation.Step(Gravity(), static_cast<float>(_framesUntil - _simulatedUntil));
  _simulatedUntil = _framesUntil;
  _parts->encounters.Collect(_parts->simulation);
}

void Physics::ShowBodies() {
  _framesUntil = _app.clock.Now();
  if (_app.Settings().unattended) return;
  Placement& placement = _parts->placement;
  placement.Refresh();
  placement.SetOnlyShows(true);
  for (BodyMotion* body : placement.Bodies()) {
    if (body->IsShownBetween()) body->ShowBetween(_app.clock.StepFraction());
  }
  placement.SetOnlyShows(false);
}
