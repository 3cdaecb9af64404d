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
    LumObj page; // null if the thumbnail was found through the tables of a linearized file
    LumObj stream;
    int32_t uses = 0;

    int32_t width = 0, height = 0, rowBytes = 0;
    int16_t components = 0, bits = 0; // bits: of each component, or of each index into the palette
    std::vector<uint8_t, RTAllocator<uint8_t>> rows;
    int32_t paletteCount = 0;
    std::vector<uint8_t> palette; // for each color one byte (gray), or 0, red, green, blue
};

// Frees unused thumbnails, the newest first, until at most `limit` thumbnails are left. Returns whether any
// was freed.
bool PDDocTrimThumbs(PDDoc* doc, size_t limit);
