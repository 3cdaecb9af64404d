// Returns texts in UTF-8, including characters that the system's encoding lacks.
#pragma once

#include "platform/control/api.h"

#include <string>

struct PDTextSelect;

// Returns the text of a selection, with the spaces and ends of lines of PDTextSelectEnumText.
VELX_TYPE std::string PDTextSelectGetUtf8(PDTextSelect* selection);

// Converts a text of a document from Unicode to UTF-8. Returns any other text unchanged.
VELX_TYPE std::string PDUnicodeToUtf8(const std::string& text);
