// The units in which windows and presentation spaces are measured, on ports.
//
// On a fine screen a unit has several device pixels. The matrix of a new port leads from units to device
// pixels, so clients draw as if there were one. What drawlib.h calls "device", in names too, counts device
// pixels. A raster device has one for each unit.
#pragma once

#include "graphics/drawlib.h"

// Moves the origin of user space to the nearest corner of a device pixel. So a page has the same pixels
// wherever it lies in its window.
VELX_API void DRWAlignOrigin(DRWPort* port);

// A length in units, or a scale for them, as device pixels: those of the port, or of windows if it is null.
VELX_API Fixed DRWOnDevice(const DRWPort* port, Fixed units);
