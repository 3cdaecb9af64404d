// A decoded thumbnail.
// Internal to docmodel.
#pragma once

#include "objects/object.h"
#include "support/memory.h"

#include <vector>

struct PDDoc;

struct PDThumb : RTAllocated {
    PDDoc* doc = nullptr;
    int32_t pageIndex = -1;
    LumObj page;   // null when it was found through the tables of a linearized file
    LumObj stream; // what was decoded
    int32_t uses = 0;

    int32_t width = 0, height = 0, rowBytes = 0;
    int16_t components = 0, bits = 0; // for each component, or for an index into the palette
    std::vector<uint8_t, RTAllocator<uint8_t>> rows;
    int32_t paletteCount = 0;
    std::vector<uint8_t> palette; // a byte for gray, {0, red, green, blue} for RGB
};

// Frees thumbnails that are not in use, the oldest last, until at most the given number is left. Returns
// whether it freed any.
bool PDDocTrimThumbs(PDDoc* doc, size_t limit);
