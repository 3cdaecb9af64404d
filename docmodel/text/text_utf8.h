// The complete text of a selection, including characters that the system's encoding lacks.
#pragma once

#include "platform/control/api.h"

#include <string>

struct PDTextSelect;

// Words, spaces and ends of lines are those of PDTextSelectEnumText.
VELX_TYPE std::string PDTextSelectGetUtf8(PDTextSelect* selection);
