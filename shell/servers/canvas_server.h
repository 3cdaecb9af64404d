// The platform's objects for the viewer's canvases and regions.
#pragma once

#include "platform/windows/drawing/text.h"
#include "viewer/base/types.h"

#include <optional>

namespace shell {

HPS SpaceOf(UICanvas* canvas); // 0 for null

// Returns the attributes of an installed font, or nothing if there is none.
std::optional<FATTRS> FindFont(HPS space, const char* face, int32_t size);

// These functions convert between a region of the viewer (UIRegion) and a region of the platform (HRGN).
// PlacedRegion returns the result as a new HRGN. SetRegion stores the result in `region`.
//
// The y axis of a UIRegion points downwards, and that of an HRGN upwards. So the conversion needs the
// `height` of the window or bitmap in which the region is used.
HRGN PlacedRegion(UIRegion* region, int32_t height);
void SetRegion(UIRegion* region, HRGN placed, int32_t height);

} // namespace shell
