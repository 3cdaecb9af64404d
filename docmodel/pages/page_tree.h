// The page tree of a document.
//
// The leaves of the tree are the pages. Each other node has an array of Kids, and the Count of the pages
// below it. Pages and nodes name their Parent, from which they inherit the attributes that they lack.
//
// Counts are trusted as long as they lead to the pages. If they don't, or if the tree has cycles
// or missing nodes, the pages are visited one by one and numbered in that order (page_index.h).
#pragma once

#include "objects/object.h"

// Returns the number of pages that `root` states in its Count. If that is 0 or less, the counts of the tree
// are corrected first.
VELX_API int32_t PageTreeCountPages(LumObj root);
// Corrects the Count of `root` and of all nodes below it, and the Parent of these nodes and of the pages.
// Also adds their Type if it is missing.
VELX_API void PageTreeFixCounts(LumObj root);

VELX_API LumObj PageTreeGetPageObj(LumObj root, int32_t index); // null if it is not available
VELX_API int32_t PageTreeGetPageObjNum(LumObj page);            // -1 if it is not in the tree

// Returns the entry `key` of `node`, or else that of the nearest ancestor that has it, or null. Pages inherit
// Resources, MediaBox, CropBox and Rotate in this way. If a file is loaded page by page (PDDocUseQuorvane), a
// page that has MediaBox and Resources itself inherits nothing.
VELX_API LumObj PDGetInheritedAttr(LumObj node, RTAtom key);
VELX_API RTBool PDHasInheritedAttr(LumObj node, RTAtom key);
// Reads a rectangle that a page has or inherits. Its coordinates are those of the page's user space, counted
// from PDPageOrigin. Returns false and an empty rectangle if there is none.
VELX_API RTBool PDGetInheritedRect(LumObj node, RTAtom key, FixedRect* rect);

// Returns the point that is subtracted from all coordinates in the page's user space. The reason is that the
// system uses 16.16 numbers for coordinates, but a page can be millions of points away from 0. On each axis
// on which the page begins near 0, the result is 0. Otherwise it is the left or lower edge of the page, in
// whole points.
VELX_API DoublePoint PDPageOrigin(LumObj page);
