// The tree that the pages of a document form.
//
// Its leaves are the pages. The nodes between have Kids and the Count of pages below them; each
// node names its Parent, from which it inherits what it doesn't have itself.
//
// Counts are trusted as long as they lead to the pages. If they don't, or if the tree has cycles
// or missing nodes, the pages are visited one by one and numbered in that order (page_index.h).
#pragma once

#include "objects/object.h"

// How many pages there are below the root. 0 is taken for a missing number: it is repaired.
VELX_API int32_t PageTreeCountPages(LumObj root);
// Writes Count, Parent and Type into all nodes.
VELX_API void PageTreeFixCounts(LumObj root);

VELX_API LumObj PageTreeGetPageObj(LumObj root, int32_t index); // null if it is not available
VELX_API int32_t PageTreeGetPageObjNum(LumObj page);            // -1: not in a tree

// Resources, MediaBox, CropBox and Rotate are inherited. Null when no ancestor has the key.
VELX_API LumObj PDGetInheritedAttr(LumObj node, RTAtom key);
VELX_API RTBool PDHasInheritedAttr(LumObj node, RTAtom key);
// An upright rectangle in the page's coordinates; false and an empty one when no ancestor has the key.
VELX_API RTBool PDGetInheritedRect(LumObj node, RTAtom key, FixedRect* rect);

// Where the coordinates of a page count from in its user space: everywhere in the system they are 16.16
// numbers, but a page can be millions of points away. That is 0 on each axis on which the page begins near 0;
// otherwise it is the page's own edge, in whole points.
VELX_API DoublePoint PDPageOrigin(LumObj page);
