// Dates and other texts of information dictionaries.
#pragma once

#include "docmodel/docmodel_api.h"
#include "support/util.h"

// Dates are texts like "D:19970315103000", year first. Reading them, what is missing after the
// year counts as its smallest value, the D: may be missing too, and a time zone is not looked at.
VELX_API RTBool PDStringToTimeRec(const char* text, PDTimeRec* date);
// A record with numbers that no date has gives an empty text.
VELX_API void PDTimeRecToString(const PDTimeRec* date, char* buffer, int32_t size);

// A string entry of such a dictionary. Returns its length without a buffer, otherwise what was written.
VELX_API int32_t PDGetInfo(LumObj info, const char* key, char* buffer, int32_t size);
