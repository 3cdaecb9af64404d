// What one resource says that it needs: the edges of a resource tree, read from the objects. Entries of
// the wrong type count as missing.
// Internal to docmodel.
#pragma once

#include "objects/object.h"

#include <vector>

struct PDResUse {
    LumObj obj;
    RTAtom category; // what it is used as
};
using PDResUses = std::vector<PDResUse>;

enum class PDResScope {
    Everything,
    Fonts, // and what can lead to one
};

// The items of a Resources dictionary.
PDResUses PDResItemsOf(LumObj resources, PDResScope scope);

// The Resources dictionary of a form, a pattern or a Type 3 font; null for what has none.
LumObj PDResOwnResources(const PDResUse& resource);

// What an image, a color space, a graphics state or a halftone names in its own entries.
PDResUses PDResPartsOf(const PDResUse& resource);

// Of an image, or of the inline images of a form; 0 for others.
int64_t PDResOwnImageBytes(const PDResUse& resource);
