// Reads and writes dates, and reads information dictionaries.
#pragma once

#include "docmodel/docmodel_api.h"
#include "support/util.h"

// Reads a date such as "D:19970315103000". The "D:" may be missing, and so may fields at the end. A time zone
// is ignored. Returns false if `text` is no date.
VELX_API RTBool PDStringToTimeRec(const char* text, PDTimeRec* date);
// Writes a date to `buffer`, such as "D:19970315103000". If a field is out of range, the text is empty.
VELX_API void PDTimeRecToString(const PDTimeRec* date, char* buffer, int32_t size);

// Copies the entry `key` of an information dictionary to `buffer`, as PDDocGetInfo does. Returns 0 if `info`
// is no dictionary.
VELX_API int32_t PDGetInfo(LumObj info, const char* key, char* buffer, int32_t size);
