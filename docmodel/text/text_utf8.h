// Texts with all their characters, including those that the system's encoding lacks.
#pragma once

#include "platform/control/api.h"

#include <string>

struct PDTextSelect;

// The text of a selection. Words, spaces and ends of lines are those of PDTextSelectEnumText.
VELX_TYPE std::string PDTextSelectGetUtf8(PDTextSelect* selection);

// A document's text that is in Unicode; any other is returned as it is.
VELX_TYPE std::string PDUnicodeToUtf8(const std::string& text);
