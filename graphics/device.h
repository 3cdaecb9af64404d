// Access to the pixels and the calibration of raster devices.
// Internal to graphics.
#pragma once

#include "graphics/color.h"

namespace graphics {

// Sets `canvas` to the pixels of the device. Returns false if they can't be drawn on. Call this for each
// operation, because the client owns the device record and can change it.
bool MapDevice(const DRWRasterDevice& device, Canvas* canvas);

// Returns the calibration of `device` or, if it has none, that of the screen. For windows and bitmaps,
// `device` is null.
const DRWDeviceColors& ColorsOf(const DRWRasterDevice* device);

} // namespace graphics
