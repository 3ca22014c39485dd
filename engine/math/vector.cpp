#include "engine/math/vector.h"
