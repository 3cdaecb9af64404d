// From font units to device space.
//
// Programs hint a glyph upright and at one size for both axes. The caller's matrix is therefore
// decomposed into that size, a scale for each axis that is applied before hinting, and the rest
// (rotation, slant, mirroring), which is applied to the finished points.
// Internal to fontengine/truetype.
#pragma once

#include "fontengine/truetype/element.h"

// Font units to 26.6 at one size. There are three methods that round differently; which one is taken
// depends on the numbers.
class TTSScaling {
public:
    TTSScaling(Fixed pixelsPerEm, int unitsPerEm);

    int32_t operator()(int32_t value) const {
        int64_t product = int64_t(value) * multiplier_;
        switch (kind_) {
        case kShift: return fixed_detail::Saturate((product + divisor_ / 2) >> shift_);
        case kDivide:
            product = product < 0 ? product - divisor_ / 2 : product + divisor_ / 2;
            return fixed_detail::Saturate(product / divisor_);
        default: return FEFixMul(value, factor_);
        }
    }

private:
    enum { kShift, kDivide, kMultiply } kind_;
    int64_t multiplier_, divisor_;
    int shift_ = 0;
    Fixed factor_ = 0;
};

// (x, y) maps to (x xx + y yx, x xy + y yy).
struct TTSMatrix {
    Fixed xx = kFixedOne, xy = 0, yx = 0, yy = kFixedOne;

    // First the other matrix, then this one.
    TTSMatrix After(const TTSMatrix& first) const;
    void Apply(int32_t point[2]) const;
    // Whether it does more than to scale both axes.
    bool Turns() const { return xx < 0 || yy < 0 || xy != 0 || yx != 0; }
};

// A matrix whose largest entry is about 1, and how hinting has to respect it.
class TTSTransform {
public:
    explicit TTSTransform(const TTSMatrix& matrix = {});

    TTSMatrix matrix;
    bool identity;
    Fixed stretch[2]; // of the points while they are hinted
    bool rotated;
    bool uneven;   // the scales of x and y differ
    bool diagonal; // an axis comes out at 45 degrees

    bool Stretched() const { return stretch[kX] != kFixedOne || stretch[kY] != kFixedOne; }

    // What is left to do for hinted points.
    TTSMatrix Rest() const;
};
