// Converts font units to device space.
//
// Glyphs are hinted in upright position, at one size for both axes. So the caller's matrix is split into
// three parts:
// - this size
// - a scale for each axis, which is applied before hinting
// - the rotation, slant and mirroring, which are applied to the finished points
// Internal to fontengine/truetype.
#pragma once

#include "fontengine/truetype/element.h"

// Converts font units to 26.6 pixels at one size. The size and the font's units per em determine how this is
// rounded.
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

// A matrix that maps (x, y) to (x * xx + y * yx, x * xy + y * yy).
struct TTSMatrix {
    Fixed xx = kFixedOne, xy = 0, yx = 0, yy = kFixedOne;

    // Returns a matrix that applies `first`, and then this matrix.
    TTSMatrix After(const TTSMatrix& first) const;
    void Apply(int32_t point[2]) const;
    // Whether the matrix does more than scale the axes, for example mirror or rotate.
    bool Turns() const { return xx < 0 || yy < 0 || xy != 0 || yx != 0; }
};

// A matrix with the properties that matter for hinting. It does not contain the size in pixels per em.
class TTSTransform {
public:
    explicit TTSTransform(const TTSMatrix& matrix = {});

    TTSMatrix matrix;
    bool identity;
    Fixed stretch[2]; // scale of each axis while points are hinted
    bool rotated;
    bool uneven;   // the scales of x and y differ
    bool diagonal; // an axis is turned by about 45 degrees

    bool Stretched() const { return stretch[kX] != kFixedOne || stretch[kY] != kFixedOne; }

    // Returns the part of the matrix that must still be applied to the hinted points.
    TTSMatrix Rest() const;
};
