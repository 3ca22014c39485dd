#include "game/effects/car_engine.h"

CarEngine::CarEngine(AbstractVehicleController&) {}
void CarEngine::Update(const Vector3&) {}
void CarEngine::CleanUp() {}
