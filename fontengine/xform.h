// The transform from character space to device space, and back.
//
// Hints, outlines and flex transform thousands of points for a glyph, so a matrix is
// classified and inverted once and kept with its inverse.
#pragma once

#include "fontengine/arith.h"
#include "fontengine/error.h"

class FEXform {
public:
    enum Kind { kDiagonal = 1, kAntiDiagonal = 2, kGeneral = 3 };

    // False when the matrix has no inverse within the 16.16 range; the transform then
    // stays as it was.
    bool Set(const FixedMatrix& matrix);

    Kind kind() const { return forward_.kind; }
    const FixedMatrix& matrix() const { return forward_.m; }

    FixedPoint Point(FixedPoint p) const { return forward_.Move(forward_.Turn(p)); }
    FixedPoint Delta(FixedPoint v) const { return forward_.Turn(v); } // without the translation
    FixedPoint InvPoint(FixedPoint p) const { return inverse_.Move(inverse_.Turn(p)); }
    FixedPoint InvDelta(FixedPoint v) const { return inverse_.Turn(v); }

    // The length of a transformed vector, up to 5 percent too long.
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

// A font's own matrix: 2.30 fractions, because its entries are small.
struct FEFontMatrix {
    Frac a, b, c, d, h, v;
};
inline constexpr Frac kThousandth = 1073742; // 0.001
inline constexpr FEFontMatrix kFontMatrix1000 = {kThousandth, 0, 0, kThousandth, 0, 0};

// False when there is no inverse within the 16.16 range.
bool FEMatrixInvert(const FixedMatrix& matrix, FixedMatrix* inverse);

// First the font's matrix, then the other one.
FixedMatrix FEMatrixConcatFrac(const FEFontMatrix& first, const FixedMatrix& then);

// Character units per em: the reciprocal of the matrix's smallest scale, 1000.0 for a
// scale of 0.001. 0 for a scale of 0.
Fixed FEMatrixUnitScale(const FEFontMatrix& matrix);

// The matrix of a TrueType transform: checked, and with y turned round for the scaler.
// `extent` is the largest coordinate of the font's box. kFEDone, kFEBadTranslation or
// kFEMatrixTooLarge.
int FETTSetMatrix(const FixedMatrix& matrix, Fixed extent, FixedMatrix* scalerMatrix);
