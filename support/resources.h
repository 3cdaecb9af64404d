// Data that comes with the libraries: encodings, glyph names, font metrics and character
// classes of this one, and the character maps of the resource library DIZOZER.
// support/data/README.md describes the contents.
//
// Each loader returns a new block with a zero byte after the data, or null.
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
    Metrics = 6,      // to 19: the 14 standard fonts
    GlyphNames = 20,
    PSHeader = 23,
    CharacterClasses = 24, // of the process code page: 256 16-bit numbers
    FullStandardEncoding = 25,
    ExpertEncoding = 26,
};
}
VELX_API void* RTLoadOwnResourceData(int32_t index, int32_t* size);

// Kind 0: a character map; 1: the character types of a collection.
VELX_API void* RTLoadResLibData(const char* name, int32_t kind, int32_t* size);

VELX_API void RTFreeResourceData(void* block);
