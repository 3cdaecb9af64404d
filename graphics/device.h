// Raster devices and their pixels.
// Internal to graphics.
#pragma once

#include "graphics/color.h"

namespace graphics {

// False when the device has no pixels that can be drawn on: the record is its owner's and is
// looked at each time.
bool MapDevice(const DRWRasterDevice& device, Canvas* canvas);

// The calibration that holds for a device; null for windows and bitmaps.
const DRWDeviceColors& ColorsOf(const DRWRasterDevice* device);

} // namespace graphics
