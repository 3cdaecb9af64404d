// Transforms points from character space to device space and back.
//
// For speed, the matrix is classified and inverted only once.
#pragma once

#include "fontengine/arith.h"
#include "fontengine/error.h"

class FEXform {
public:
    enum Kind { kDiagonal = 1, kAntiDiagonal = 2, kGeneral = 3 };

    // Sets the matrix. If it has no inverse in the range of 16.16 numbers, returns false and changes nothing.
    bool Set(const FixedMatrix& matrix);

    Kind kind() const { return forward_.kind; }
    const FixedMatrix& matrix() const { return forward_.m; }

    FixedPoint Point(FixedPoint p) const { return forward_.Move(forward_.Turn(p)); }
    FixedPoint Delta(FixedPoint v) const { return forward_.Turn(v); } // without the translation
    FixedPoint InvPoint(FixedPoint p) const { return inverse_.Move(inverse_.Turn(p)); }
    FixedPoint InvDelta(FixedPoint v) const { return inverse_.Turn(v); }

    // Transforms a vector and returns its approximate length. The error is less than 6 percent.
    Fixed VectorLength(FixedPoint v) const;

private:
    struct Half {
        FixedMatrix m = kIdentity;
        Kind kind = kDiagonal;

        FixedPoint Turn(FixedPoint p) const {
            switch (kind) {
            case kDiagonal: return {FEFixMul(m.a, p.h), FEFixMul(m.d, p.v)};
            case kAntiDiagonal: return {FEFixMul(m.c, p.v), FEFixMul(m.b, p.h)};
            default:
                return {fixed_detail::Add(FEFixMul(m.a, p.h), FEFixMul(m.c, p.v)),
                        fixed_detail::Add(FEFixMul(m.b, p.h), FEFixMul(m.d, p.v))};
            }
        }
        FixedPoint Move(FixedPoint p) const {
            return {fixed_detail::Add(p.h, m.h), fixed_detail::Add(p.v, m.v)};
        }
    };
    Half forward_, inverse_;
};

// A font's own matrix. Its entries are small numbers, so they are stored as 2.30 fractions.
struct FEFontMatrix {
    Frac a, b, c, d, h, v;
};
inline constexpr Frac kThousandth = 1073742; // 0.001
inline constexpr FEFontMatrix kFontMatrix1000 = {kThousandth, 0, 0, kThousandth, 0, 0};

// Calculates the inverse of a matrix. Returns false if there is none in the range of 16.16 numbers.
bool FEMatrixInvert(const FixedMatrix& matrix, FixedMatrix* inverse);

// Returns the matrix that applies `first`, which is the font's own matrix, and then `then`.
FixedMatrix FEMatrixConcatFrac(const FEFontMatrix& first, const FixedMatrix& then);

// Returns the number of units of character space in an em. For example, this is 1000.0 for a matrix with the
// scale 0.001. Returns 0 if the scale is 0.
Fixed FEMatrixUnitScale(const FEFontMatrix& matrix);

// Checks a matrix for a TrueType font, and converts it for the scaler, whose y axis points upwards. `extent`
// is the largest coordinate of the font's bounding box. Returns kFEDone, kFEBadTranslation or
// kFEMatrixTooLarge.
int FETTSetMatrix(const FixedMatrix& matrix, Fixed extent, FixedMatrix* scalerMatrix);
