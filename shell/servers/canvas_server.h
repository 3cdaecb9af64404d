// The platform's objects for the viewer's canvases and regions.
#pragma once

#include "platform/windows/drawing/text.h"
#include "viewer/base/types.h"

#include <optional>

namespace shell {

HPS SpaceOf(UICanvas* canvas); // 0 for null

// Returns the attributes of an installed font, or nothing if there is none.
std::optional<FATTRS> FindFont(HPS space, const char* face, int32_t size);

// Returns a region of the viewer as a new region of the platform, whose y axis points upwards. `height` is
// the height of the window or bitmap to which the region belongs.
HRGN PlacedRegion(UIRegion* region, int32_t height);
// Sets `region` to the pixels of `placed`, a region of the platform. `height` is the height of the window or
// bitmap to which the region belongs.
void SetRegion(UIRegion* region, HRGN placed, int32_t height);

} // namespace shell
