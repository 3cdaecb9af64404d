// The units (logical pixels) in which windows and presentation spaces are measured.
//
// On a high-resolution screen, a unit is wider than a device pixel. The matrix of a new port converts units
// to device pixels, so clients can draw as if a unit were a pixel. What drawlib.h calls "device" is measured
// in device pixels. On a raster device, a unit is a device pixel.
#pragma once

#include "graphics/drawlib.h"

// Moves the origin of user space to the nearest corner of a device pixel. Otherwise the edges of a page would
// look different at each position in the window.
VELX_API void DRWAlignOrigin(DRWPort* port);

// Multiplies `units`, a length or a zoom factor, by the number of device pixels in a unit. This number is the
// scale of `port`, or that of the screen if `port` is null.
VELX_API Fixed DRWOnDevice(const DRWPort* port, Fixed units);
