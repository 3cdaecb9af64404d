// Converts curves to straight lines.
#pragma once

#include "fontengine/path.h"

// Divides a curve into straight pieces, and calls `lines.LineTo` for each piece. The last piece ends exactly
// at `p3`. `flatness` is the allowed distance from the curve, in pixels of the device.
void FECurveFlatten(FixedPoint p0, FixedPoint p1, FixedPoint p2, FixedPoint p3, Fixed flatness,
                    FEPathProcs& lines);
