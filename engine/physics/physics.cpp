#include "engine/physics/physics.h"

#include <fstream>
#include <sstream>
#include "engine/object/app.h"
#include "engine/object/record_text.h"
#include "engine/physics/collider.h"
#include "engine/physics/encounters.h"
#include "engine/physics/rigid_body.h"
#include "engine/physics/simulation.h"

struct Physics::Parts {
  Placement placement;
  Simulation simulation{placement};
  Encounters encounters{placement};
  Ref<Layers> layers;
};

Physics::Physics(App& app) : _app(app), _parts(std::make_unique<Parts>()) {
  app.At(Phase::StepBegin, [this] { BeginStep(); });
  app.At(Phase::Simulation, [this] { Simulate(); });
  app.At(Phase::Contacts, [this] { _parts->encounters.Tell(); });
  app.At(Phase::StepsDone, [this] { ShowBodies(); });
}

Physics::~Physics() = default;

Placement& Physics::GetPlacement() { return _parts->placement; }

const Layers& Physics::GetLayers() const {
  if (!_parts->layers) {
    static Layers l = [] {
      Layers l;
      std::ifstream file("content/layers.json");
      std::string text, line;
      while (std::getline(file, line)) text += line.substr(0, line.find("//"));
      FromText(text, l);
      l.OnLoaded();
      return l;
    }();
    _parts->layers = l;
  }
  return *_parts->layers;
}

// ---- Steps

void Physics::BeginStep() {
  for (BodyMotion* body : _parts->placement.Bodies()) {
    body->TakeFromTransform();
    if (body->showsBetween) body->ShowOwn();
    body->former = body->pose;
  }
}

void Physics::Simulate() {
  _parts->simulation.Step(Gravity(), GetLayers());
  _parts->encounters.Collect(_parts->simulation, GetLayers());
}

void Physics::ShowBodies() {
  for (BodyMotion* body : _parts->placement.Bodies()) {
    body->TakeFromTransform();
    if (body->IsShownBetween()) body->ShowBetween(_app.clock.StepFraction());
  }
}
