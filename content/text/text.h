// The interface of the text operators, for the rest of the core.
#pragma once

#include "content/content_api.h"
#include "fonts/pdfont.h"

// Registers the text operators. Call this after PDDrawInitialize.
VELX_API void PDTextStart();

// A string that is shown on a page, or one of the strings in a TJ array. The machine passes it to the word
// procedure (PDWordProc).
struct PDTextChunk {
    PDFont* font;
    bool isArrayPart;
    const PDTextShowRec* record;
    const uint8_t* text = nullptr;
    int32_t length = 0;
    int32_t firstByte = 0; // the number of bytes in all earlier strings of the array
    DoublePoint offset;    // the distance from `record->origin`, in user space
};
