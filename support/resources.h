// Data that is part of the libraries: the encodings, glyph names, font metrics and character classes of the
// core library (see support/data/README.md), and the character maps of the resource library DIZOZER.
//
// Functions that load data return a new block, in which a zero byte follows the data. They return null if
// there is no such data or not enough memory.
#pragma once

#include "platform/control/api.h"

#include <cstdint>

namespace resource {
enum : int32_t {
    PDFDocEncoding = 0,
    MacRomanEncoding = 1,
    MacExpertEncoding = 2,
    WinAnsiEncoding = 3,
    StandardEncoding = 4,
    HostEncoding = 5, // of the process code page
    Metrics = 6,      // 6 to 19, for the 14 standard fonts
    GlyphNames = 20,
    PSHeader = 23,
    CharacterClasses = 24, // of the process code page: 256 16-bit numbers
    FullStandardEncoding = 25,
    ExpertEncoding = 26,
};
}
VELX_API void* RTLoadOwnResourceData(int32_t index, int32_t* size);

// Loads data from the resource library. `kind` is 0 for a character map, and 1 for the character types of a
// character collection.
VELX_API void* RTLoadResLibData(const char* name, int32_t kind, int32_t* size);

VELX_API void RTFreeResourceData(void* block);
