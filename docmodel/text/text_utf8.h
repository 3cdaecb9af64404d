// Returns texts in UTF-8, including characters that the system's encoding lacks.
#pragma once

#include "platform/control/api.h"

#include <string>

struct PDTextSelect;

// Returns the text of a selection. Between the words are the same spaces and line ends as in the text that
// PDTextSelectEnumText passes.
VELX_TYPE std::string PDTextSelectGetUtf8(PDTextSelect* selection);

// Converts `text` to UTF-8 if it begins with a byte order mark of UTF-16. Returns any other text unchanged.
VELX_TYPE std::string PDUnicodeToUtf8(const std::string& text);
