// Flex: two shallow curves that small sizes draw as a straight line.
//
// A slightly cupped serif would show a stray pixel in its middle. Below a given height it is
// drawn flat, above it its depth is a whole number of pixels.
// Internal to fontengine/type1.
#pragma once

#include "fontengine/xform.h"

// In character space. The controls, joint and end have the hints applied.
struct FEFlexPoints {
    FixedPoint reference; // on the flat line, where the joint would be
    FixedPoint hintedReference;
    FixedPoint control1, control2;
    FixedPoint joint;
    FixedPoint hintedJoint;
    FixedPoint control3, control4, end;
};

struct FEFlexPath {
    bool straight; // a line to `end`, else both curves
    FixedPoint control1, control2, joint, control3, control4, end;
};

// `height` is in hundredths of a device pixel.
FEFlexPath FEFlexHinted(const FEFlexPoints& flex, Fixed height, const FEXform& xform, bool stroked);
