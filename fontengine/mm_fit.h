// Multiple-master designs: from design coordinates to weights, and from wanted metrics
// back to a design.
//
// A font with n design axes holds up to 2^n master designs, one at each corner of the
// design cube. Coordinates run from 0 to 1.0 on each axis; a glyph's metrics are the sum
// over the masters of weight times metric, so they are linear along each axis. The fit
// uses this to find the point on one or two axes where, for example, a stem width and an
// advance width have given values.
#pragma once

#include "fontengine/arith.h"
#include "fontengine/font_record.h"

#include <array>
#include <span>
#include <vector>

namespace fontengine {

// The corner table: byte 0 the number of axes, byte 1 the number of masters, then for
// each corner of the cube the master there, or kNoMaster. Bit i of a corner's number is
// set when axis i is at 1.0.
inline constexpr uint8_t kNoMaster = 255;

} // namespace fontengine

// Empty when the counts are out of range.
std::vector<uint8_t> FENewBitIndexTable(int axes, int masters);
// Puts a master at a corner. False when the vector is not a corner or the corner is taken.
bool FEBitIndexTableSet(std::vector<uint8_t>& table, int master, std::span<const Fixed> corner);

// One weight for each master. False when a master has no corner.
bool MMDesignToWeights(std::span<const uint8_t> table, std::span<const Fixed> design,
                       std::span<Fixed> weights);

// A metric that should reach a value: what it is in each master, and the value.
struct MMTarget {
    std::array<Fixed, kFEMaxMasters> masters;
    Fixed value;
};

// An axis to be fitted and how far it may go.
struct MMAxis {
    int index = 0;
    Fixed low = 0, high = kFixedOne;
};

// Four lines that the point (u, v) of two fitted axes should stay between: the left one
// from (a0, v low) to (a1, v high), the right one through b, the lower one from
// (u low, c0) to (u high, c1), the upper one through d.
struct MMLimits {
    Fixed a0, a1, b0, b1, c0, c1, d0, d1;

    // From the distances, in 1/1024, that a font's table gives for a glyph.
    static MMLimits FromTable(const std::array<int16_t, 8>& distances);
};

// Moves the design along the axes (one or two, as many as targets) until the targets have
// their values. Where both cannot be reached, the first one comes as near as it can and
// the second as near as the first allows. False without a solution; the design then stays.
bool MMFitSolve(std::span<const uint8_t> table, std::span<Fixed> design, std::span<const MMAxis> axes,
                std::span<const MMTarget> targets, const MMLimits* limits = nullptr);
