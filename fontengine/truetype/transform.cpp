/*
 * Prepares the two halves of a glyph's scaling: the rounding from font units to 26.6 pixels, and
 * the split of a matrix into a stretch per axis and a rest. Applying the stretch before hinting
 * and Rest afterwards gives the whole matrix again, up to rounding.
 */
#include "fontengine/truetype/transform.h"

#include <bit>

namespace {

// Matrix entries are treated as equal if they differ by no more than this.
constexpr Fixed kTolerance = 33;

bool IsNear(Fixed a, Fixed b) { return std::llabs(int64_t(a) - b) <= kTolerance; }

Fixed Magnitude(Fixed a) { return fixed_detail::Saturate(std::llabs(a)); }

} // namespace

TTSScaling::TTSScaling(Fixed pixelsPerEm, int unitsPerEm)
    : multiplier_(pixelsPerEm), divisor_(int64_t(unitsPerEm) << 16) {
    int zeros = std::countr_zero(uint64_t(multiplier_ | divisor_));
    // One common factor of two stays, which keeps divisor_ even and its half exact for rounding.
    // For 16 pixels and 1024 units, this leaves 2 and 128. The factor 64 for 26.6 then makes it
    // 128 / 128, a shift by 7.
    if (zeros >= 2) {
        multiplier_ >>= zeros - 1;
        divisor_ >>= zeros - 1;
    }
    if (multiplier_ > 0x1FFFFFF)
        divisor_ >>= 6;
    else
        multiplier_ <<= 6;
    if (multiplier_ >= 0x8000) {
        kind_ = kMultiply;
        factor_ = fixed_detail::Saturate(((multiplier_ << 17) / divisor_ + 1) >> 1);
    } else if (std::has_single_bit(uint64_t(divisor_))) {
        kind_ = kShift;
        shift_ = std::countr_zero(uint64_t(divisor_));
    } else {
        // For 12 pixels and 1000 units, this divides by 500 after multiplying by 384.
        kind_ = kDivide;
    }
}

TTSMatrix TTSMatrix::After(const TTSMatrix& first) const {
    auto sum = [](Fixed a, Fixed b, Fixed c, Fixed d) { return Add(FEFixMul(a, b), FEFixMul(c, d)); };
    return {sum(first.xx, xx, first.xy, yx), sum(first.xx, xy, first.xy, yy), sum(first.yx, xx, first.yy, yx),
            sum(first.yx, xy, first.yy, yy)};
}

void TTSMatrix::Apply(int32_t point[2]) const {
    int32_t x = point[kX], y = point[kY];
    point[kX] = Add(FEFixMul(xx, x), FEFixMul(yx, y));
    point[kY] = Add(FEFixMul(xy, x), FEFixMul(yy, y));
}

TTSTransform::TTSTransform(const TTSMatrix& m) : matrix(m) {
    identity = IsNear(m.xx, kFixedOne) && IsNear(m.yy, kFixedOne) && IsNear(m.xy, 0) && IsNear(m.yx, 0);
    rotated = !identity && (m.xx != 0 || m.yy != 0) && (m.xy != 0 || m.yx != 0);
    // Mirroring at equal scales does not count as uneven.
    uneven = !identity && m.xx != m.yy && m.xx != Negate(m.yy);
    diagonal = false;
    stretch[kX] = stretch[kY] = kFixedOne;
    if (identity) return;
    auto stretchOf = [&](Fixed a, Fixed b) {
        Fixed large = std::max(Magnitude(a), Magnitude(b)), small = std::min(Magnitude(a), Magnitude(b));
        if (large - small > kTolerance) return large;
        diagonal = true;
        // A turn by 45 degrees has two equal entries of 1 here, so the stretch is 2 and Rest keeps
        // 0.5 for each.
        return fixed_detail::Saturate(2 * int64_t(large));
    };
    stretch[kX] = stretchOf(m.xx, m.xy);
    stretch[kY] = stretchOf(m.yx, m.yy);
}

TTSMatrix TTSTransform::Rest() const {
    if (stretch[kX] == 0 || stretch[kY] == 0) return {0, 0, 0, 0};
    return {FEFixDiv(matrix.xx, stretch[kX]), FEFixDiv(matrix.xy, stretch[kX]),
            FEFixDiv(matrix.yx, stretch[kY]), FEFixDiv(matrix.yy, stretch[kY])};
}
