// Flex: two shallow curves that are drawn as a straight line at small sizes.
//
// A slightly curved serif would otherwise show a stray pixel in its middle. Curves that are less deep than a
// given height are flattened. The depth of others is usually rounded to whole pixels.
// Internal to fontengine/type1.
#pragma once

#include "fontengine/xform.h"

// The points of a flex in character space. Hints have been applied to all except `reference` and `joint`.
struct FEFlexPoints {
    FixedPoint reference; // where the joint would be if the flex were flat
    FixedPoint hintedReference;
    FixedPoint control1, control2;
    FixedPoint joint;
    FixedPoint hintedJoint;
    FixedPoint control3, control4, end;
};

struct FEFlexPath {
    bool straight; // draw a line to `end` instead of the two curves
    FixedPoint control1, control2, joint, control3, control4, end;
};

// Returns how to draw a flex. It is flattened if its depth is less than `height` / 100 device pixels, but
// never if the matrix slants the glyph, or rotates it other than by multiples of 90 degrees.
FEFlexPath FEFlexHinted(const FEFlexPoints& flex, Fixed height, const FEXform& xform, bool stroked);
