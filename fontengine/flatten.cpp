// A curve is divided into halves until the pieces are flat. Curves of 127 pixels and more are always divided,
// smaller ones at most five times.
#include "fontengine/flatten.h"

#include <algorithm>
#include <array>
#include <cstdlib>

namespace {

constexpr Fixed kLargest = 127 * kFixedOne;
constexpr int kDeepest = 5;
constexpr Fixed kLeastTolerance = kFixedOne / 32;

struct Curve {
    std::array<Fixed, 4> x, y;
};

class Flattener {
public:
    Flattener(Fixed tolerance, FEPathProcs& lines) : tolerance_(tolerance), lines_(lines) {}

    void Run(const Curve& curve, int depth) const {
        bool large = IsLarge(curve.x) || IsLarge(curve.y);
        if (!large && (depth == kDeepest || (IsFlat(curve.x) && IsFlat(curve.y)))) {
            lines_.LineTo({curve.x[3], curve.y[3]});
            return;
        }
        Curve first, second;
        Halve(curve.x, &first.x, &second.x);
        Halve(curve.y, &first.y, &second.y);
        Run(first, large ? 0 : depth + 1);
        Run(second, large ? 0 : depth + 1);
    }

private:
    using Values = std::array<Fixed, 4>;

    static bool IsLarge(const Values& a) {
        auto [low, high] = std::minmax({a[0], a[1], a[2], a[3]});
        return int64_t(high) - low >= kLargest;
    }

    // Whether the x or y coordinates `a` of a curve's four points are almost evenly spaced, in ascending or
    // descending order. If this is true for both x and y, the curve is nearly straight. The curve must be
    // smaller than kLargest, or these calculations could overflow.
    bool IsFlat(const Values& a) const {
        bool rising = a[0] <= a[1] && a[1] <= a[2] && a[2] <= a[3];
        bool falling = a[0] >= a[1] && a[1] >= a[2] && a[2] >= a[3];
        if (!rising && !falling) return false;
        int32_t d1 = std::abs(a[1] - a[0]), d2 = std::abs(a[2] - a[0]), d3 = std::abs(a[3] - a[0]);
        return std::abs(d3 - 3 * d1) <= tolerance_ && std::abs(2 * d3 - 3 * d2) <= tolerance_;
    }

    static void Halve(const Values& a, Values* first, Values* second) {
        auto middle = [](Fixed p, Fixed q) { return Fixed((int64_t(p) + q) >> 1); };
        Fixed ab = middle(a[0], a[1]), bc = middle(a[1], a[2]), cd = middle(a[2], a[3]);
        Fixed abc = middle(ab, bc), bcd = middle(bc, cd), all = middle(abc, bcd);
        *first = {a[0], ab, abc, all};
        *second = {all, bcd, cd, a[3]};
    }

    Fixed tolerance_;
    FEPathProcs& lines_;
};

} // namespace

void FECurveFlatten(FixedPoint p0, FixedPoint p1, FixedPoint p2, FixedPoint p3, Fixed flatness,
                    FEPathProcs& lines) {
    Fixed tolerance = std::max(flatness / 4 + flatness / 8, kLeastTolerance);
    Flattener(tolerance, lines).Run({{p0.h, p1.h, p2.h, p3.h}, {p0.v, p1.v, p2.v, p3.v}}, 0);
}
