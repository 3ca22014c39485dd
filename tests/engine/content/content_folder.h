// Moved; include that one.
#pragma once

#include "tests/support/content_folder.h"
