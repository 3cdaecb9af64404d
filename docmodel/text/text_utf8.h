// Returns texts in UTF-8, with all their characters, including those that the system's encoding lacks.
#pragma once

#include "platform/control/api.h"

#include <string>

struct PDTextSelect;

// Returns the text of a selection. Its words, spaces and ends of lines are those of PDTextSelectEnumText.
VELX_TYPE std::string PDTextSelectGetUtf8(PDTextSelect* selection);

// Converts a text of a document from Unicode to UTF-8. Any other text is returned unchanged.
VELX_TYPE std::string PDUnicodeToUtf8(const std::string& text);
