// Finds the resources that another resource uses. Entries of the wrong type count as missing.
// Internal to docmodel.
#pragma once

#include "objects/object.h"

#include <vector>

struct PDResUse {
    LumObj obj;
    RTAtom category; // how it is used
};
using PDResUses = std::vector<PDResUse>;

enum class PDResScope {
    Everything,
    Fonts, // only fonts, XObjects and patterns, because these can use fonts
};

// Returns the resources in a Resources dictionary, as far as `scope` includes them.
PDResUses PDResItemsOf(LumObj resources, PDResScope scope);

// Returns the Resources dictionary of a form, a pattern or a Type 3 font, or null.
LumObj PDResOwnResources(const PDResUse& resource);

// Returns the resources to which an image, a color space, a graphics state or a halftone refers. Such objects
// have no Resources dictionary.
PDResUses PDResPartsOf(const PDResUse& resource);

// Returns the size of an image in bytes, as if it had a single color component. For a form, returns the size
// of its inline images. Returns 0 for other resources.
int64_t PDResOwnImageBytes(const PDResUse& resource);
