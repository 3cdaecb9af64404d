// Access to the pixels and the calibration of raster devices.
// Internal to graphics.
#pragma once

#include "graphics/color.h"

namespace graphics {

// Sets `canvas` to the pixels of the device. Returns false if they can't be drawn on. Call this for each
// operation, because the client can change the device.
bool MapDevice(const DRWRasterDevice& device, Canvas* canvas);

// Returns the calibration of `device` or, if that is null or has none, that of the screen.
const DRWDeviceColors& ColorsOf(const DRWRasterDevice* device);

} // namespace graphics
