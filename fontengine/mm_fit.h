// Calculates the weights of the master designs of multiple-master fonts, and finds the design that has given
// metrics.
//
// A font with n design axes has up to 2^n master designs, one at each corner of the design cube. The
// coordinates on each axis go from 0 to 1.0. Each metric of a glyph is the weighted sum of this metric in the
// master designs, so it changes linearly along each axis.
#pragma once

#include "fontengine/arith.h"
#include "fontengine/font_record.h"

#include <array>
#include <span>
#include <vector>

namespace fontengine {

// The corner table contains the master design at each corner of the design cube. Byte 0 is the number of
// axes, and byte 1 is the number of master designs. One byte for each corner follows: the index of its master
// design, or kNoMaster. Bit i of a corner's number is set if its coordinate on axis i is 1.0.
inline constexpr uint8_t kNoMaster = 255;

} // namespace fontengine

// Creates a corner table: a table of the master designs at the corners of the design cube. At first, no
// corner has a master design. Returns an empty vector if `axes` or `masters` is out of range.
std::vector<uint8_t> FENewBitIndexTable(int axes, int masters);
// Enters a master design into a corner table. Returns false if `corner` is not a corner of the design cube,
// or already has a master design.
bool FEBitIndexTableSet(std::vector<uint8_t>& table, int master, std::span<const Fixed> corner);

// Calculates the weight of each master design for a point in the design space. Returns false if a master
// design is missing in the corner table.
bool MMDesignToWeights(std::span<const uint8_t> table, std::span<const Fixed> design,
                       std::span<Fixed> weights);

// A metric that should reach a certain value, for example the stem width. `masters` has the metric in each
// master design.
struct MMTarget {
    std::array<Fixed, kFEMaxMasters> masters;
    Fixed value;
};

// A design axis along which a design can be changed, and the range of the coordinate.
struct MMAxis {
    int index = 0;
    Fixed low = 0, high = kFixedOne;
};

// Limits for the coordinates u and v of a design on two axes. A design is allowed in each of these cases:
// - Both coordinates are in the ranges of their axes.
// - v is in its range, and the design is between the left and the right line.
// - u is in its range, and the design is between the lower and the upper line.
//
// The lines have these ends:
//
//     left line:   from (a0, lowest v) to (a1, highest v)
//     right line:  from (b0, lowest v) to (b1, highest v)
//     lower line:  from (lowest u, c0) to (highest u, c1)
//     upper line:  from (lowest u, d0) to (highest u, d1)
struct MMLimits {
    Fixed a0, a1, b0, b1, c0, c1, d0, d1;

    // Creates the limits of a glyph from its element in FEBlend::limits. `distances` has one number for each
    // limit from a0 to d1, in units of 1/1024. The lower limits (a0, a1, c0 and c1) are this far below 0. The
    // upper limits (b0, b1, d0 and d1) are this far above 1.0.
    static MMLimits FromTable(const std::array<int16_t, 8>& distances);
};

// Finds a design in which the metrics in `targets` have their wanted values, and stores it in `design`.
// Changes only the coordinates on `axes`, which are one or two axes. There must be as many targets as axes.
//
// If the wanted values cannot all be reached, the first metric has priority: it comes as close to its value
// as the ranges of the axes allow, and the second metric as close as is then possible.
//
// Returns false and leaves `design` unchanged if an argument is invalid. Also does so if there is only one
// target, and its metric has the same wrong value everywhere on the axis.
bool MMFitSolve(std::span<const uint8_t> table, std::span<Fixed> design, std::span<const MMAxis> axes,
                std::span<const MMTarget> targets, const MMLimits* limits = nullptr);
