// The text of a selection with all its characters, also those that the system's encoding lacks.
#pragma once

#include "platform/control/api.h"

#include <string>

struct PDTextSelect;

// Words, spaces and ends of lines are those of PDTextSelectEnumText.
VELX_TYPE std::string PDTextSelectGetUtf8(PDTextSelect* selection);
