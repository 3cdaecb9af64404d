// Raster devices and their pixels.
// Internal to graphics.
#pragma once

#include "graphics/color.h"

namespace graphics {

// Returns false if the device has no pixels to draw on. The record belongs to the caller, so it
// is checked each time.
bool MapDevice(const DRWRasterDevice& device, Canvas* canvas);

// The calibration that holds for a device; null for windows and bitmaps.
const DRWDeviceColors& ColorsOf(const DRWRasterDevice* device);

} // namespace graphics
