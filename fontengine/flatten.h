// Curves as straight lines.
#pragma once

#include "fontengine/path.h"

// Calls lines.LineTo for each piece of the curve; the last piece ends exactly on p3.
// `flatness` is in device pixels.
void FECurveFlatten(FixedPoint p0, FixedPoint p1, FixedPoint p2, FixedPoint p3, Fixed flatness,
                    FEPathProcs& lines);
