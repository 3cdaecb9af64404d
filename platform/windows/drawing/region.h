// Regions: sets of pixels, stored as rectangles. They have the coordinates of the window with which they are
// used. A clip region cannot be changed or destroyed (PMERR_REGION_IS_CLIP_REGION).
#pragma once

#include "platform/windows/types.h"

enum RegionKind { RGN_ERROR = 0, RGN_NULL = 1, RGN_RECT = 2, RGN_COMPLEX = 3 };
enum RegionMode { CRGN_OR = 1, CRGN_COPY = 2, CRGN_AND = 6, CRGN_DIFF = 7 };

VELX_API HRGN GpiCreateRegion(int count, const RECTL* rects);
VELX_API bool GpiDestroyRegion(HRGN region);
VELX_API bool GpiSetRegion(HRGN region, int count, const RECTL* rects);
// Combines two regions. `result` may be one of them. CRGN_COPY copies `a` and ignores `b`.
VELX_API RegionKind GpiCombineRegion(HRGN result, HRGN a, HRGN b, RegionMode mode);
VELX_API bool GpiOffsetRegion(HRGN region, const POINTL* by);
VELX_API RegionKind GpiQueryRegionBox(HRGN region, RECTL* box);
// Copies up to `size` rectangles, from top to bottom and from left to right. Returns the number of rectangles
// in the region.
VELX_API int GpiQueryRegionRects(HRGN region, RECTL* rects, int size);
