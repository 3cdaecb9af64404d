/*
 * Inverts and classifies matrices for FEXform, and prepares the matrices of fonts for use with
 * them. Sums and quotients are formed in 64 or 128 bits and only then reduced to 32, so that an
 * overflow is clamped or reported. Functions that can fail write their result only after all
 * checks, so a failure leaves the caller's matrix as it was.
 */
#include "fontengine/xform.h"

#include <cstdlib>

using fixed_detail::Saturate;

namespace {

FEXform::Kind KindOf(const FixedMatrix& m) {
    if (m.a == 0 && m.d == 0) return FEXform::kAntiDiagonal;
    return m.b == 0 && m.c == 0 ? FEXform::kDiagonal : FEXform::kGeneral;
}

int32_t Abs(int32_t x) { return Saturate(std::llabs(x)); }

} // namespace

bool FEXform::Set(const FixedMatrix& matrix) {
    FixedMatrix inverse;
    if (!FEMatrixInvert(matrix, &inverse)) return false;
    forward_ = {matrix, KindOf(matrix)};
    // The inverse is classified separately, because small entries of it can be rounded to 0.
    inverse_ = {inverse, KindOf(inverse)};
    return true;
}

Fixed FEXform::VectorLength(FixedPoint v) const {
    v = Delta(v);
    Fixed x = Abs(v.h), y = Abs(v.v);
    // The factor 22046 is about 0.3364 in 16.16. For the vector (3, 4) this gives 4 + 3 * 0.3364,
    // or about 5.01 instead of 5. The largest errors, about 5.5 percent, are too long near the
    // axes and too short on the diagonals.
    return FixedAdd(std::max(x, y), FEFixMul(std::min(x, y), 22046));
}

bool FEMatrixInvert(const FixedMatrix& m, FixedMatrix* inverse) {
    __int128 determinant = __int128(m.a) * m.d - __int128(m.b) * m.c; // in units of 2^-32
    if (determinant == 0) return false;
    bool fits = true;
    auto divide = [&](int64_t numerator) {
        // Calculate twice the quotient, so that its last bit can be used for rounding.
        __int128 twice = (__int128(numerator) << 33) / determinant;
        // Rounds halves away from zero: if `twice` is 3, the quotient is 2.
        __int128 quotient = (twice + (twice < 0 ? -1 : 1)) / 2;
        fits = fits && quotient > kFixedMin && quotient < kFixedMax;
        return Fixed(fits ? quotient : 0);
    };
    FixedMatrix result = {divide(m.d), divide(-int64_t(m.b)), divide(-int64_t(m.c)), divide(m.a), 0, 0};
    // The inverse must undo the translation after the turn, so the old translation is itself
    // turned by the inverse and negated.
    int64_t h = -int64_t(FEFixMul(m.h, result.a)) - FEFixMul(m.v, result.c);
    int64_t v = -int64_t(FEFixMul(m.h, result.b)) - FEFixMul(m.v, result.d);
    result.h = Saturate(h);
    result.v = Saturate(v);
    if (!fits || FESaturated(result.h) || FESaturated(result.v)) return false;
    *inverse = result;
    return true;
}

FixedMatrix FEMatrixConcatFrac(const FEFontMatrix& f, const FixedMatrix& m) {
    auto sum = [](Fixed a, Frac x, Fixed c, Frac y, Fixed move) {
        return Saturate(int64_t(FEFracMul(a, x)) + FEFracMul(c, y) + move);
    };
    return {sum(m.a, f.a, m.c, f.b, 0), sum(m.b, f.a, m.d, f.b, 0),   sum(m.a, f.c, m.c, f.d, 0),
            sum(m.b, f.c, m.d, f.d, 0), sum(m.a, f.h, m.c, f.v, m.h), sum(m.b, f.h, m.d, f.v, m.v)};
}

Fixed FEMatrixUnitScale(const FEFontMatrix& m) {
    Frac a = Abs(m.a), b = Abs(m.b), c = Abs(m.c), d = Abs(m.d);
    Frac scale;
    if (b == 0 || c == 0) {
        scale = std::min(a, d);
    } else if (a == 0 || d == 0) {
        scale = std::min(b, c);
    } else if (std::max({a, b, c, d}) >= kFracOne) {
        return 1000 * kFixedOne;
    } else {
        // All entries are below 1 here, so the difference of the products is below 2 and fits a
        // 2.30 number. The root of the area gives the scale of a rotated matrix.
        int64_t area = int64_t(FEFracMul(m.a, m.d)) - FEFracMul(m.b, m.c);
        scale = FEFracSqrt(Saturate(std::llabs(area)));
    }
    return scale == 0 ? 0 : FEFixDiv(kFracOne, scale);
}

int FETTSetMatrix(const FixedMatrix& m, Fixed extent, FixedMatrix* scalerMatrix) {
    if (Abs(m.h) > kFixedHalf || Abs(m.v) > kFixedHalf) return kFEBadTranslation;
    if (extent > 1024 * kFixedOne) {
        // Keeps (|a| + |b|) * extent / 1024 below the 16.16 maximum. For an extent of 2048, the
        // sum must be less than about 16384. The shift needs 64 bits, since the limit can reach
        // 2^31.
        int64_t limit = int64_t(FEFixDiv(kFixedMax, extent)) << 10;
        auto fits = [&](Fixed x, Fixed y) { return std::llabs(x) + std::llabs(y) < limit; };
        if (!fits(m.a, m.b) || !fits(m.d, m.c)) return kFEMatrixTooLarge;
    }
    using fixed_detail::Sub;
    *scalerMatrix = {m.a, Sub(0, m.b), m.c, Sub(0, m.d), m.h, Sub(0, m.v)};
    return kFEDone;
}
