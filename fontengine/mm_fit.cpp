// How a design with two wanted metrics is found: on two axes with the coordinates u and v, a metric is the
// bilinear function
//
//     f(u, v) = f0 + a u + b v + e u v
//
// which follows from the values at the four corners. Two wanted metrics give two such equations. Eliminating
// u leaves a quadratic equation in v.
//
// If no solution is in the allowed range, the result is a point on the border of this range. There, the first
// metric has its wanted value, or the closest possible one. If there are several such points, the second
// metric decides: the result is the point where it comes closest to its wanted value.
#include "fontengine/mm_fit.h"

#include <algorithm>
#include <cmath>
#include <optional>

using namespace fontengine;

namespace {

constexpr double kTiny = 1e-9;

struct Point {
    double u, v;
};
using Polygon = std::vector<Point>;

int AxisCount(std::span<const uint8_t> table) { return table[0]; }
int MasterCount(std::span<const uint8_t> table) { return table[1]; }
uint8_t MasterAt(std::span<const uint8_t> table, int corner) { return table[2 + corner]; }

bool IsValid(std::span<const uint8_t> table) {
    if (table.size() < 2 || table.size() != 2 + (size_t(1) << table[0])) return false;
    int masters = MasterCount(table);
    if (masters > 1 << AxisCount(table)) return false;
    for (int corner = 0; corner < masters; corner++)
        if (MasterAt(table, corner) >= masters) return false;
    return true;
}

// Returns the number of a corner of the design cube, or -1 if `vector` is not a corner. A corner has the
// coordinate 0 or 1.0 on each axis. Bit i of its number is set if the coordinate on axis i is 1.0.
int FEBitIndexCorner(std::span<const Fixed> vector) {
    int corner = 0;
    for (size_t axis = 0; axis < vector.size(); axis++) {
        if (vector[axis] == kFixedOne)
            corner |= 1 << axis;
        else if (vector[axis] != 0)
            return -1;
    }
    return corner;
}

class MMBilinear {
public:
    // Creates the function from its values at (0, 0), (1, 0), (0, 1) and (1, 1).
    explicit MMBilinear(const std::array<double, 4>& at)
        : f0(at[0]), a(at[1] - at[0]), b(at[2] - at[0]), e(at[0] + at[3] - at[1] - at[2]) {}
    double operator()(Point p) const { return f0 + a * p.u + b * p.v + e * p.u * p.v; }

    const double f0, a, b, e;
};

// Returns the real roots of a x^2 + b x + c.
std::vector<double> Roots(double a, double b, double c) {
    double scale = std::max({std::fabs(a), std::fabs(b), std::fabs(c)});
    if (scale == 0) return {};
    if (std::fabs(a) < kTiny * scale) {
        if (std::fabs(b) < kTiny * scale) return {};
        return {-c / b};
    }
    double discriminant = b * b - 4 * a * c;
    if (discriminant < 0) return {};
    // This form of the quadratic formula does not subtract nearly equal numbers, which would lose precision.
    double q = -0.5 * (b + std::copysign(std::sqrt(discriminant), b));
    if (q == 0) return {0};
    return {q / a, c / q};
}

struct Equation {
    MMBilinear f;
    double value;
    double ErrorAt(Point p) const { return std::fabs(f(p) - value); }
};

std::vector<Point> MMFitQuadratic(const Equation& first, const Equation& second) {
    const MMBilinear &f = first.f, &g = second.f;
    double s = first.value - f.f0, t = second.value - g.f0;
    std::vector<Point> points;
    for (double v :
         Roots(g.b * f.e - f.b * g.e, s * g.e - f.b * g.a - t * f.e + g.b * f.a, s * g.a - t * f.a)) {
        double divisor = f.a + f.e * v, other = g.a + g.e * v;
        if (std::fabs(divisor) >= std::fabs(other)) {
            if (divisor != 0) points.push_back({(s - f.b * v) / divisor, v});
        } else {
            points.push_back({(t - g.b * v) / other, v});
        }
    }
    return points;
}

// Returns the point on the sides of a polygon where the metric of `first` has its wanted value, and that of
// `second` comes closest to its own wanted value. Returns nothing if there is no such point.
std::optional<Point> MMFitAlongRegion(const Polygon& polygon, const Equation& first, const Equation& second) {
    std::optional<Point> best;
    for (size_t i = 0; i < polygon.size(); i++) {
        Point from = polygon[i], to = polygon[(i + 1) % polygon.size()];
        double du = to.u - from.u, dv = to.v - from.v;
        const MMBilinear& f = first.f;
        std::vector<double> places = Roots(
            f.e * du * dv, f.a * du + f.b * dv + f.e * (from.u * dv + from.v * du), f(from) - first.value);
        places.insert(places.end(), {0, 1}); // the ends of the side, too
        for (double t : places) {
            if (t < -kTiny || t > 1 + kTiny) continue;
            t = std::clamp(t, 0.0, 1.0);
            Point p = {from.u + t * du, from.v + t * dv};
            if (first.ErrorAt(p) > kTiny * (1 + std::fabs(first.value))) continue;
            if (!best || second.ErrorAt(p) < second.ErrorAt(*best)) best = p;
        }
    }
    return best;
}

struct Range {
    double low, high;
    bool Holds(double x) const { return x >= low - kTiny && x <= high + kTiny; }
};

// Finds the coordinate on a single axis where a metric has `value`, or the closest one in `range`. The metric
// is `at0` at the start of the axis and `at1` at its end.
bool MMFitAxis(double at0, double at1, double value, Range range, Fixed* coordinate) {
    if (at0 == at1) return value == at0;
    *coordinate = FEFixedFrom(std::clamp((value - at0) / (at1 - at0), range.low, range.high));
    return true;
}

struct Region {
    Range u, v;
    const MMLimits* limits;

    bool InBox(Point p) const { return u.Holds(p.u) && v.Holds(p.v); }

    // Whether the lines that MMLimits defines allow a point. This is so in each of these cases:
    // - v is in its range, and the point is between the left and the right line.
    // - u is in its range, and the point is between the lower and the upper line.
    bool InLimits(Point p) const {
        double alongV = v.high > v.low ? (p.v - v.low) / (v.high - v.low) : 0;
        double alongU = u.high > u.low ? (p.u - u.low) / (u.high - u.low) : 0;
        auto between = [](double x, double t, Fixed low0, Fixed low1, Fixed high0, Fixed high1) {
            auto at = [t](Fixed from, Fixed to) {
                return FixedToDouble(from) * (1 - t) + FixedToDouble(to) * t;
            };
            return x >= at(low0, low1) && x <= at(high0, high1);
        };
        const MMLimits& l = *limits;
        return (v.Holds(p.v) && between(p.u, alongV, l.a0, l.a1, l.b0, l.b1)) ||
               (u.Holds(p.u) && between(p.v, alongU, l.c0, l.c1, l.d0, l.d1));
    }

    Polygon Border() const {
        Polygon box = {{u.low, v.low}, {u.high, v.low}, {u.high, v.high}, {u.low, v.high}};
        if (!limits) return box;
        const MMLimits& l = *limits;
        auto x = FixedToDouble;
        return {box[0], {x(l.a0), v.low},  {x(l.a1), v.high}, box[3], {u.low, x(l.d0)},  {u.high, x(l.d1)},
                box[2], {x(l.b1), v.high}, {x(l.b0), v.low},  box[1], {u.high, x(l.c1)}, {u.low, x(l.c0)}};
    }
};

std::optional<Point> Nearest(const std::vector<Point>& points, Point to) {
    auto distance = [to](Point p) { return std::fabs(p.u - to.u) + std::fabs(p.v - to.v); };
    auto best = std::min_element(points.begin(), points.end(),
                                 [&](Point a, Point b) { return distance(a) < distance(b); });
    if (best == points.end()) return std::nullopt;
    return *best;
}

std::optional<Point> MMFitSolve2(const Region& region, Equation first, const Equation& second, Point start) {
    // If no design in the allowed range has the wanted value of the first metric, use the closest value.
    auto [low, high] =
        std::minmax({first.f({region.u.low, region.v.low}), first.f({region.u.high, region.v.low}),
                     first.f({region.u.low, region.v.high}), first.f({region.u.high, region.v.high})});
    first.value = std::clamp(first.value, low, high);

    std::vector<Point> all = MMFitQuadratic(first, second), inside;
    auto keep = [&](auto test) { std::copy_if(all.begin(), all.end(), std::back_inserter(inside), test); };
    keep([&](Point p) { return region.InBox(p); });
    if (inside.empty() && region.limits) keep([&](Point p) { return region.InLimits(p); });
    if (auto best = Nearest(inside, start)) return best;
    return MMFitAlongRegion(region.Border(), first, second);
}

// Returns the values that a metric has if the coordinates on the axes in `fitted` are 0 or 1.0. For one axis,
// these are two values. For two axes, these are four values, for (0, 0), (1, 0), (0, 1) and (1, 1). The
// coordinates on all other axes are those in `design`.
std::array<double, 4> MMCornerValue(std::span<const uint8_t> table, std::span<const Fixed> design,
                                    std::span<const MMAxis> fitted, const MMTarget& target) {
    std::array<double, 4> values = {};
    for (int corner = 0; corner < MasterCount(table); corner++) {
        double weight = 1;
        for (int axis = 0; axis < AxisCount(table); axis++) {
            if (std::any_of(fitted.begin(), fitted.end(), [=](const MMAxis& f) { return f.index == axis; }))
                continue;
            double x = FixedToDouble(design[axis]);
            weight *= corner >> axis & 1 ? x : 1 - x;
        }
        int place = 0;
        for (size_t i = 0; i < fitted.size(); i++) place |= (corner >> fitted[i].index & 1) << i;
        values[place] += weight * FixedToDouble(target.masters[MasterAt(table, corner)]);
    }
    return values;
}

} // namespace

std::vector<uint8_t> FENewBitIndexTable(int axes, int masters) {
    if (axes < 1 || axes > kFEMaxAxes || masters < 1 || masters > kFEMaxMasters) return {};
    std::vector<uint8_t> table(2 + (size_t(1) << axes), kNoMaster);
    table[0] = uint8_t(axes);
    table[1] = uint8_t(masters);
    return table;
}

bool FEBitIndexTableSet(std::vector<uint8_t>& table, int master, std::span<const Fixed> vector) {
    if (table.size() < 2 || vector.size() != size_t(AxisCount(table))) return false;
    int corner = FEBitIndexCorner(vector);
    if (corner < 0 || master < 0 || master >= 1 << AxisCount(table) || MasterAt(table, corner) != kNoMaster)
        return false;
    table[2 + corner] = uint8_t(master);
    return true;
}

bool MMDesignToWeights(std::span<const uint8_t> table, std::span<const Fixed> design,
                       std::span<Fixed> weights) {
    if (!IsValid(table) || design.size() != size_t(AxisCount(table)) ||
        weights.size() < size_t(MasterCount(table)))
        return false;
    std::fill(weights.begin(), weights.end(), 0);
    int exact = FEBitIndexCorner(design);
    if (exact >= 0 && MasterAt(table, exact) < MasterCount(table)) {
        weights[MasterAt(table, exact)] = kFixedOne;
        return true;
    }
    for (int corner = 0; corner < MasterCount(table); corner++) {
        Fixed weight = kFixedOne;
        for (size_t axis = 0; axis < design.size(); axis++)
            weight = FEFixMul(weight, corner >> axis & 1 ? design[axis] : kFixedOne - design[axis]);
        weights[MasterAt(table, corner)] = weight;
    }
    return true;
}

MMLimits MMLimits::FromTable(const std::array<int16_t, 8>& r) {
    return {-64 * r[0], -64 * r[1], kFixedOne + 64 * r[2], kFixedOne + 64 * r[3],
            -64 * r[4], -64 * r[5], kFixedOne + 64 * r[6], kFixedOne + 64 * r[7]};
}

bool MMFitSolve(std::span<const uint8_t> table, std::span<Fixed> design, std::span<const MMAxis> axes,
                std::span<const MMTarget> targets, const MMLimits* limits) {
    if (!IsValid(table) || design.size() != size_t(AxisCount(table))) return false;
    if (axes.empty() || axes.size() > 2 || targets.size() != axes.size()) return false;
    for (const MMAxis& axis : axes)
        if (axis.index < 0 || axis.index >= AxisCount(table) || axis.high < axis.low) return false;

    std::array<double, 4> first = MMCornerValue(table, design, axes, targets[0]);
    double value = FixedToDouble(targets[0].value);
    auto range = [](const MMAxis& axis) { return Range{FixedToDouble(axis.low), FixedToDouble(axis.high)}; };
    if (axes.size() == 1) return MMFitAxis(first[0], first[1], value, range(axes[0]), &design[axes[0].index]);
    if (axes[0].index == axes[1].index) return false;
    Fixed &u = design[axes[0].index], &v = design[axes[1].index];
    std::optional<Point> point = MMFitSolve2(
        {range(axes[0]), range(axes[1]), limits}, {MMBilinear(first), value},
        {MMBilinear(MMCornerValue(table, design, axes, targets[1])), FixedToDouble(targets[1].value)},
        {FixedToDouble(u), FixedToDouble(v)});
    if (!point) return false;
    u = FEFixedFrom(point->u);
    v = FEFixedFrom(point->v);
    return true;
}
