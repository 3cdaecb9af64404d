// Flex: two shallow curves that are drawn as a straight line at small sizes.
//
// A slightly curved serif would otherwise show a stray pixel in its middle. If the curves are less deep than
// a given height, they are flattened. Otherwise their depth is usually rounded to whole pixels.
// Internal to fontengine/type1.
#pragma once

#include "fontengine/xform.h"

// The points of a flex in character space. Only `reference` and `joint` are the original points. Hints have
// been applied to all others.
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
// never if the matrix slants the glyph, or rotates it by an angle that is not a multiple of 90 degrees.
FEFlexPath FEFlexHinted(const FEFlexPoints& flex, Fixed height, const FEXform& xform, bool stroked);
