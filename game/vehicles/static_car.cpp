#include "game/vehicles/static_car.h"

#include "engine/network/network_view.h"
#include "engine/object/scene_object.h"
#include "engine/physics/rigid_body.h"
#include "game/vehicles/car.h"

StaticCar::StaticCar(Car& vehicle) {
  for (auto* body : vehicle.GetObject().FindAllDown<RigidBody>(SceneObject::Search::All)) body->SetKinematic(true);
  if (vehicle.NetworkView()) vehicle.NetworkView()->SetEnabled(false);
}
