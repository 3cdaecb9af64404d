// Calculates the inks for a color by Newton's method.
#include "print/color/plate_conversion.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <optional>

namespace {

using Vector = std::array<double, 3>; // cyan, magenta and yellow; or red, green and blue
using Matrix = std::array<Vector, 3>;

double Size(const Vector& v) { return std::abs(v[0]) + std::abs(v[1]) + std::abs(v[2]); }

// Returns the solution x of rows * x = right, or nothing if a row has only zeros.
std::optional<Vector> Solve(Matrix rows, Vector right) {
    constexpr double kTiny = 1e-20;
    Vector scales;
    for (size_t i = 0; i < 3; i++) {
        // The pivot is chosen by its size relative to the largest number in its row. Otherwise a
        // row with large numbers throughout would win without being the better choice.
        scales[i] = std::max({std::abs(rows[i][0]), std::abs(rows[i][1]), std::abs(rows[i][2])});
        if (scales[i] == 0) return std::nullopt;
    }
    for (size_t column = 0; column < 3; column++) {
        size_t pivot = column;
        for (size_t i = column + 1; i < 3; i++)
            if (std::abs(rows[i][column]) / scales[i] > std::abs(rows[pivot][column]) / scales[pivot])
                pivot = i;
        std::swap(rows[pivot], rows[column]);
        std::swap(right[pivot], right[column]);
        std::swap(scales[pivot], scales[column]);
        // A zero pivot means that the rows depend on each other. The tiny number avoids a division
        // by zero; the solution then becomes huge or not finite, and Invert checks for the latter.
        if (rows[column][column] == 0) rows[column][column] = kTiny;
        for (size_t i = column + 1; i < 3; i++) {
            const double factor = rows[i][column] / rows[column][column];
            for (size_t j = column; j < 3; j++) rows[i][j] -= factor * rows[column][j];
            right[i] -= factor * right[column];
        }
    }
    // Solves from the last row up, since each row now contains only its own unknown and later
    // ones. The condition decrements i after the comparison, so the unsigned index ends after 0
    // without wrapping into the body.
    for (size_t i = 3; i-- > 0;) {
        for (size_t j = i + 1; j < 3; j++) right[i] -= rows[i][j] * right[j];
        right[i] /= rows[i][i];
    }
    return right;
}

// The colors that cyan, magenta and yellow produce together with a fixed amount of black.
class ColorCube {
public:
    // Black is the lowest bit of a corner's index, so 2 * corner is a combination without black
    // and 2 * corner + 1 the same with it. In the eight mixed corners, cyan is therefore 4,
    // magenta 2 and yellow 1.
    ColorCube(const PSColorConvParams& params, double black) {
        for (size_t corner = 0; corner < 8; corner++)
            for (size_t i = 0; i < 3; i++)
                corners_[corner][i] = std::lerp(FixedToDouble(params.corners[2 * corner][i]),
                                                FixedToDouble(params.corners[2 * corner + 1][i]), black);
    }

    // Starts from `inks` and repeatedly adds the change that would remove the remaining error if
    // the color were linear in the inks. The result is not limited to 0 to 1, which is how
    // PSColorConvOne notices unprintable colors. If no solution is found, the inks with the least
    // error below 1 are returned, or else the starting ones.
    Vector Invert(const Vector& color, Vector inks) const {
        constexpr int kMostSteps = 25;
        constexpr double kCloseEnough = 0.0005;
        Vector best = inks;
        double leastError = 1;
        for (int step = 0; step < kMostSteps; step++) {
            Vector missing = color;
            Matrix slopes = {};
            Subtract(inks, &missing, &slopes);
            if (Size(missing) < kCloseEnough) return inks;
            if (Size(missing) < leastError) leastError = Size(missing), best = inks;
            const std::optional<Vector> change = Solve(slopes, missing);
            if (!change || !std::isfinite(Size(*change))) break;
            for (size_t i = 0; i < 3; i++) inks[i] += (*change)[i];
            if (Size(*change) <= kCloseEnough) return inks;
        }
        return best;
    }

private:
    // Subtracts from `color` the color that `inks` produce. Adds the derivatives of the produced color with
    // respect to each ink to `slopes`.
    void Subtract(const Vector& inks, Vector* color, Matrix* slopes) const {
        // Each corner counts by the product of its three shares. With 0.25 of cyan alone, the
        // paper gets 0.75 and corner 4 gets 0.25.
        for (size_t corner = 0; corner < 8; corner++) {
            Vector share, sign;
            for (size_t ink = 0; ink < 3; ink++) {
                const bool hasInk = corner & 4 >> ink;
                share[ink] = hasInk ? inks[ink] : 1 - inks[ink];
                sign[ink] = hasInk ? 1 : -1;
            }
            for (size_t i = 0; i < 3; i++) {
                (*color)[i] -= corners_[corner][i] * share[0] * share[1] * share[2];
                // In the derivative for one ink, its own share is replaced by 1 or -1, and the
                // shares of the two other inks remain as factors.
                for (size_t ink = 0; ink < 3; ink++)
                    (*slopes)[i][ink] +=
                        corners_[corner][i] * sign[ink] * share[(ink + 1) % 3] * share[(ink + 2) % 3];
            }
        }
    }

    std::array<Vector, 8> corners_;
};

// Returns the amount of black ink for `color`. Black alone must not make any component darker than in
// `color`.
double BlackFor(const Vector& inks, const Vector& color, const Vector& paper, int32_t mode) {
    double shared = std::clamp(std::min({inks[0], inks[1], inks[2]}), 0.0, 1.0);
    for (size_t i = 0; i < 3; i++) shared = std::min(shared, paper[i] > 0 ? 1 - color[i] / paper[i] : 0);
    // `shared` is at most 1, so a higher power means less black. For 0.75, light black gives 0.24,
    // medium 0.42 and heavy 0.56.
    return std::pow(std::max(shared, 0.0), mode == kLightBlack ? 5 : mode == kMediumBlack ? 3 : 2);
}

} // namespace

void PSColorConvOne(const PSColorConvModel* model, const Fixed rgb[3], Fixed cmyk[4], bool* isPrintable) {
    Vector color, paper, inks;
    for (size_t i = 0; i < 3; i++) {
        color[i] = FixedToDouble(rgb[i]);
        paper[i] = FixedToDouble(model->params.corners[0][i]);
        // The first guess is what the paper has too much of: on white paper, pure red starts with
        // no cyan and full magenta and yellow.
        inks[i] = paper[i] - color[i];
    }
    inks = ColorCube(model->params, 0).Invert(color, inks);

    double black = 0;
    const auto addBlack = [&] {
        black = BlackFor(inks, color, paper, model->blackMode);
        if (black <= 0) return;
        // Reducing the inks only gives a new starting point. Invert then finds those that produce
        // the same color together with this much black.
        for (double& ink : inks) ink = std::clamp(ink * (1 - black), 0.0, 1.0);
        inks = ColorCube(model->params, black).Invert(color, inks);
    };
    if (model->blackMode != kNoBlack) addBlack();
    // If even the least of the colored inks is still at its limit, black is calculated once more
    // from these higher inks. At 1 it could not increase further.
    if (black > 0 && black < 1 && std::min({inks[0], inks[1], inks[2]}) >= 1) addBlack();

    constexpr Fixed kTolerance = 257;
    *isPrintable = true;
    // The test comes before the clamping, which would hide every excess. The tolerance is slightly
    // more than 1/256, so rounding at the limits does not make a color unprintable.
    for (size_t i = 0; i < 4; i++) {
        cmyk[i] = DoubleToFixed(i < 3 ? inks[i] : black);
        *isPrintable &= cmyk[i] >= -kTolerance && cmyk[i] <= kFixedOne + kTolerance;
        if (model->clamps) cmyk[i] = std::clamp(cmyk[i], 0, kFixedOne);
    }
}
