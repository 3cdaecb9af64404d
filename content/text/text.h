// Text on pages, as the rest of the core sees it.
#pragma once

#include "content/content_api.h"
#include "fonts/pdfont.h"

// Gives the text operators their meaning. After PDDrawInitialize.
VELX_API void PDTextStart();

// What a word procedure gets: a shown string, or a string of a shown array.
struct PDTextChunk {
    PDFont* font;
    bool isArrayPart;
    const PDTextShowRec* record;
    const uint8_t* text = nullptr;
    int32_t length = 0;
    int32_t firstByte = 0; // among all bytes of the array
    DoublePoint offset;    // from the record's origin
};
