#include "game/vehicles/car.h"
