// Makes the gaps (counters) between parallel strokes even.
//
// An ideograph may have ten strokes above each other. If each stroke were placed on its own, three equal gaps
// in the design could become gaps of one, two and one pixel. So a chain of strokes is placed as a whole. Gaps
// that are nearly equal get the same number of pixels, as long as the chain keeps about the same length.
// Internal to fontengine/type1.
#pragma once

#include "support/fixed.h"

#include <utility>
#include <vector>

// One of several parallel stems on the device. `low` and `high` are its edges in the design. `from` and `to`
// are its ends, where the outline stops running along the stem.
struct FECounterStem {
    Fixed low, high; // as designed
    Fixed from, to;  // in character units
    // The edges that the stem gets, in whole pixels. The caller of FECounterControl sets them as if there
    // were no other stems, and FECounterControl changes them so that the counters are even.
    Fixed placedLow, placedHigh;
    bool placed; // whether the placed edges are final, for example because of an alignment zone
};

// The indices of two stems that the font has declared to be neighbors, the lower stem first.
using FENeighbors = std::pair<int, int>;

// Places `stems`, which must be in ascending order, so that the counters (the gaps between them) are even.
// Counters whose sizes differ by no more than `similar`, and by no more than 0.6 pixels, are made equal if
// possible. For this, the length of a chain of stems may change by up to the fraction `expansion`. Only the
// neighbors in `declared` have counters between them. If `declared` is null, all stems that face each other
// have counters.
void FECounterControl(std::vector<FECounterStem>& stems, Fixed similar, Fixed expansion,
                      const std::vector<FENeighbors>* declared = nullptr);
