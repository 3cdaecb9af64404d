#include "fontengine/type1/flex.h"

#include <cstdlib>

using fixed_detail::Add;
using fixed_detail::Sub;

namespace {

constexpr Fixed kNothing = 66; // smaller distances are rounding errors

int64_t Distance(Fixed a, Fixed b) { return std::llabs(int64_t(a) - b); }

// Rounds the depth of a flex to whole pixels, but to at least one pixel.
Fixed WholeDepth(Fixed depth) {
    if (depth >= -kFixedHalf && depth < kFixedHalf) return depth < 0 ? -kFixedOne : kFixedOne;
    return IntToFixed(FixedRound(depth));
}

// Mirrors a coordinate at the center of its pixel. A coordinate on the boundary of two pixels stays the same.
Fixed Mirrored(Fixed x) {
    Fixed floor = x & ~0xFFFF;
    return x == floor ? x : Sub(Add(Add(floor, floor), kFixedOne), x);
}

} // namespace

FEFlexPath FEFlexHinted(const FEFlexPoints& flex, Fixed height, const FEXform& xform, bool stroked) {
    FEFlexPath path = {false,         flex.control1, flex.control2, flex.hintedJoint,
                       flex.control3, flex.control4, flex.end};
    // The depth of a flex is along x or along y. In both cases, this coordinate is called y here.
    bool vertical = Distance(flex.hintedReference.v, flex.hintedJoint.v) >
                    Distance(flex.hintedReference.h, flex.hintedJoint.h);
    Fixed FixedPoint::*y = vertical ? &FixedPoint::v : &FixedPoint::h;
    auto vector = [&](Fixed depth) { return vertical ? FixedPoint{0, depth} : FixedPoint{depth, 0}; };

    if (xform.kind() != FEXform::kGeneral && flex.hintedJoint.*y != flex.end.*y) {
        Fixed FixedPoint::*deviceY =
            (xform.kind() == FEXform::kDiagonal) == vertical ? &FixedPoint::v : &FixedPoint::h;
        auto wholeUnits = [](Fixed x) { return IntToFixed(FixedRound(x)); };

        Fixed depth = xform.Delta(vector(wholeUnits(Sub(flex.joint.*y, flex.reference.*y)))).*deviceY;
        if (Distance(depth, 0) < std::llabs(height) / 100) {
            // The flex becomes flat: the joint moves to the reference point. The control points move in
            // proportion.
            Fixed end = flex.end.*y;
            Fixed factor = FEFixDiv(Sub(flex.hintedReference.*y, end), Sub(flex.hintedJoint.*y, end));
            if (factor < 0) factor = Sub(0, factor);
            for (FixedPoint FEFlexPath::*control :
                 {&FEFlexPath::control1, &FEFlexPath::control2, &FEFlexPath::control3, &FEFlexPath::control4})
                path.*control.*y = Add(end, FEFixMul(Sub(path.*control.*y, end), factor));
            path.joint = flex.hintedReference;
        }

        if (Distance(path.joint.*y, flex.hintedReference.*y) > kNothing) {
            FixedPoint device = xform.Point(flex.hintedReference);
            Fixed pixels = WholeDepth(
                xform.Delta(vector(wholeUnits(Sub(path.joint.*y, flex.hintedReference.*y)))).*deviceY);
            Fixed half = stroked ? 0 : kFixedHalf;
            device.*deviceY = Add(Mirrored(Add(Sub(device.*deviceY, half), pixels)), half);
            Fixed move = Sub(xform.InvPoint(device).*y, path.joint.*y);
            for (FixedPoint FEFlexPath::*point :
                 {&FEFlexPath::joint, &FEFlexPath::control2, &FEFlexPath::control3})
                path.*point.*y = Add(path.*point.*y, move);
        }
    }
    path.straight = path.joint.h == path.end.h || path.joint.v == path.end.v;
    return path;
}
