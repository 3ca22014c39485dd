#include "game/vehicles/vehicle_controller.h"
