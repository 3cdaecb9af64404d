// The page tree of a document.
//
// The leaves of the tree are the pages. Each other node has an array of Kids, and the Count of the pages
// below it. Pages and nodes inherit the attributes that they lack from their Parent.
//
// If the counts don't lead to the pages, these are visited one by one and numbered in that order
// (page_index.h).
#pragma once

#include "objects/object.h"

// Returns the Count of `root`. If that is 0 or less, corrects the counts of the tree first.
VELX_API int32_t PageTreeCountPages(LumObj root);
// Corrects the Count of `root` and all nodes below it, and the Parent of these nodes and of the pages. Adds
// missing Types.
VELX_API void PageTreeFixCounts(LumObj root);

VELX_API LumObj PageTreeGetPageObj(LumObj root, int32_t index); // null if it is not available
VELX_API int32_t PageTreeGetPageObjNum(LumObj page);            // -1 if it is not in the tree

// Returns the entry `key` of `node` or of the nearest ancestor that has it, or null. Pages inherit Resources,
// MediaBox, CropBox and Rotate in this way. If a file is loaded page by page (PDDocUseQuorvane), a page that
// has MediaBox and Resources itself inherits nothing.
VELX_API LumObj PDGetInheritedAttr(LumObj node, RTAtom key);
VELX_API RTBool PDHasInheritedAttr(LumObj node, RTAtom key);
// Reads a rectangle that a page has or inherits, in user space, relative to PDPageOrigin. Returns false and
// an empty rectangle if there is none.
VELX_API RTBool PDGetInheritedRect(LumObj node, RTAtom key, FixedRect* rect);

// Returns the point that is subtracted from all coordinates in the page's user space, because a page can be
// too far from 0 for 16.16 numbers. On each axis, this is 0 if the page begins near 0, otherwise the left or
// lower edge of the page, in whole points.
VELX_API DoublePoint PDPageOrigin(LumObj page);
