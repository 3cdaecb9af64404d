// Makes the gaps (counters) between parallel strokes even.
//
// If each stroke of an ideograph were placed on its own, three equal gaps could become gaps of one, two and
// one pixel. So a chain of strokes is placed as a whole. Gaps that are nearly equal get the same number of
// pixels, as long as the chain keeps about the same length.
// Internal to fontengine/type1.
#pragma once

#include "support/fixed.h"

#include <utility>
#include <vector>

// One of several parallel stems. `low` and `high` are its edges, `from` and `to` its ends.
struct FECounterStem {
    Fixed low, high; // in device pixels, before hinting
    Fixed from, to;  // in character units
    // The edges that the stem gets, in whole pixels. The caller sets them as if there were no other stems,
    // and FECounterControl changes them to make the counters even.
    Fixed placedLow, placedHigh;
    bool placed; // whether the placed edges are final, for example because of an alignment zone
};

// The indices of two stems that the font has declared to be neighbors, the lower stem first.
using FENeighbors = std::pair<int, int>;

// Places `stems`, which must be in ascending order, so that the counters (the gaps between them) are even.
//
// Counters whose sizes differ by no more than `similar`, and by no more than 0.6 pixels, are made equal if
// possible. For this, the length of a chain (stems with a counter between each and the next) may change by up
// to the fraction `expansion`.
//
// If `declared` is null, there is a counter between any two stems that face each other. Otherwise there are
// only the counters between the neighbors in `declared`.
void FECounterControl(std::vector<FECounterStem>& stems, Fixed similar, Fixed expansion,
                      const std::vector<FENeighbors>* declared = nullptr);
