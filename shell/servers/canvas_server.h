// The platform objects behind the viewer's canvases and regions, for the rest of the shell.
#pragma once

#include "platform/windows/drawing/text.h"
#include "viewer/base/types.h"

#include <optional>

namespace shell {

HPS SpaceOf(UICanvas* canvas); // 0 for null

// The attributes of a font that the platform has; nothing if it has none of that face and size.
std::optional<FATTRS> FindFont(HPS space, const char* face, int32_t size);

// A region's pixels on something of that height, as a new region of the platform.
HRGN PlacedRegion(UIRegion* region, int32_t height);
// The other way: the region becomes a copy of `placed`.
void SetRegion(UIRegion* region, HRGN placed, int32_t height);

} // namespace shell
